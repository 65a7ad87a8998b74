/*
 * Takes a list of names from a text file, sends it to the server and shows how the class compares
 * with it. A chosen file passes through `read` and `parseRoster` to `importRoster`, which then
 * asks for the class anew; `renderRoster` draws from the `roster_stat` of that class. The
 * comparison shown is the server's; `isOf` only tells whether it belongs to the list just sent.
 */
import { readText } from '../../core/basics/read-text'
import { $, setText } from '../../core/markup/element'
import { askNamed } from '../../core/outside/server'
import { askChange } from '../../core/outside/server-changes'
import { toast } from '../../core/windows/messages'
import { onFilesChosen } from '../../core/work/files'
import { askAside } from '../panels/forms'
import { known, setKnown } from './known'
import type { RosterCheck, SchoolClass } from './records'

interface RosterRow {
  name: string
  stud_no: string
}

const HEADS = ['姓名', '名字', '学生', 'name']

/**
 * Takes one quote off each end, and the blanks outside and inside them: `" A "` becomes `A`.
 */
const clean = (cell = '') => cell.trim().replace(/^"|"$/g, '').trim()

/** The pupils in a list: the name first, then the number. */
export function parseRoster(text: string): RosterRow[] {
  const rows = text.replace(/^\ufeff/, '').split(/\r?\n/)
  // `姓名,学号` and `A,07` give one row, with `07` kept as text so that its zero stays. Further cells
  // are ignored, a missing number becomes empty, and a heading is dropped wherever it stands.
  return rows
    .map((row) => row.split(/[,\t;]/))
    .map(([name, number]) => ({ name: clean(name), stud_no: clean(number) }))
    .filter(({ name }) => name && !HEADS.includes(name.toLowerCase()))
}

/**
 * Undefined means unreadable, which the user has been told; an empty list means that no name was
 * found, which the caller tells.
 */
async function read(file: File): Promise<RosterRow[] | undefined> {
  try {
    return parseRoster(readText(new Uint8Array(await file.arrayBuffer())))
  } catch (error) {
    console.error('The list of names was not read', error)
    toast('读不了这个文件', 3000, true)
    return undefined
  }
}

/** Whether a class was compared with this list. The server may count a name once that stands there twice. */
function isOf(list: RosterRow[], { total, missing = [], extra = [] }: RosterCheck): boolean {
  // For 31 rows with 30 different names a total of 30 or 31 fits. Beyond that, whoever is missing
  // must be on the list, and whoever is extra must not.
  const names = new Set(list.map(({ name }) => name))
  const isWhole = total >= names.size && total <= list.length
  return (
    isWhole && missing.every((name) => names.has(name)) && !extra.some((name) => names.has(name))
  )
}

async function importRoster(id: number, file: File) {
  const names = await read(file)
  if (!names) return
  if (!names.length) {
    return toast('没解析出姓名。请用两列：第一列姓名、第二列学号（Excel 另存为 CSV）', 5200, true)
  }
  await askAside(async () => {
    const askClass = () => askNamed<{ class: SchoolClass }>(`/classes/${id}`, 'class')
    const { total, roster } = await askChange<{ total: number; roster: RosterCheck }>(
      `/classes/${id}/roster`,
      { body: { names } },
      {
        isMade: (told) => told.total !== undefined,
        // Builds the same shape as the server's answer from the class's own check. When that check
        // is missing or belongs to another list, the empty object has no `total`, and `isMade`
        // says no.
        async look() {
          const { roster_stat: check } = (await askClass()).class
          return check && isOf(names, check) ? { total: check.total, roster: check } : {}
        },
        isMute: true,
      },
    )
    const missing = roster?.missing?.length ?? 0
    toast(`名单已导入 ${total} 人，还没进班 ${missing} 人`, 4200)
    const { class: open } = await askClass()
    // The teacher may have opened another class during the import; setting this one would swap it
    // under the other's members and lessons.
    if (known.open?.id === id) setKnown({ open })
  })
}

/** Who is missing in the class, and who isn't on the list. */
export function renderRoster({ roster_stat: check }: SchoolClass) {
  $('clsRosterNone').hidden = !!check
  $('clsRosterCheck').hidden = !check
  setText($('clsRosterBtn'), check ? '重新导入名单' : '导入名单（CSV）')
  const { total = 0, joined = 0, missing = [], extra = [] } = check ?? {}
  setText($('clsRosterAll'), `名单 ${total} 人`)
  setText($('clsRosterIn'), `已进班 ${joined} 人`)
  // `missing` is optional even in a check, and its absence reads as everybody being there.
  setText($('clsRosterOut'), missing.length ? `还没进 ${missing.length} 人` : '全员到齐')
  $('clsRosterOut').className = missing.length ? 'waits' : 'done'
  setText($('clsRosterMissing'), missing.length ? `还没进班：${missing.join('、')}` : '')
  const others = `名单外自己进来的：${extra.join('、')}（可以补进名单）`
  setText($('clsRosterExtra'), extra.length ? others : '')
}

export function startRoster() {
  $('clsRosterBtn').addEventListener('click', () => $('clsRosterFile').click())
  onFilesChosen('clsRosterFile', ([file]) => known.open && importRoster(known.open.id, file))
}
