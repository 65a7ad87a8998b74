/** What a drop or paste brings from the file manager. What lies in a folder can't be taken at once. */
export interface Brought {
  files: File[]
  folders: string[]
}

export function broughtBy(data: DataTransfer | null): Brought {
  const brought: Brought = { files: [], folders: [] }
  for (const item of data?.items ?? []) {
    const file = item.getAsFile()
    if (file && item.webkitGetAsEntry()?.isDirectory) brought.folders.push(file.name)
    else if (file) brought.files.push(file)
  }
  return brought
}

/** Says what to do with a file that came beside others, which were taken. Nothing when it isn't of its kind. */
export type Advice = (file: File) => string | undefined

/** Who knows what can be done with a file. `start.ts` fills it. */
export const advisers: Advice[] = []

export interface LeftOut {
  name: string
  why: string
}

/** Files and folders that came beside the files taken, and why they were left out. */
export function besides({ files, folders }: Brought, taken: readonly File[]): LeftOut[] {
  const others = files.filter((file) => !taken.includes(file))
  const whyOf = (file: File) => {
    for (const advise of advisers) {
      const advice = advise(file)
      if (advice) return advice
    }
    return '格式不支持'
  }
  return [
    ...others.map((file) => ({ name: file.name, why: whyOf(file) })),
    ...folders.map((name) => ({ name, why: '是文件夹，请拖里面的文件' })),
  ]
}

/** Names what was left out; nothing when all is there. For the message that tells what became of the rest. */
export function tellLeftOut(all: readonly LeftOut[]): string {
  const reasons = [...new Set(all.map(({ why }) => why))]
  const told = reasons.map((reason) => {
    const names = all.flatMap(({ name, why }) => (why === reason ? `「${name}」` : []))
    return `${names.join('')}${reason}`
  })
  return told.length ? `没有放进来：${told.join('；')}` : ''
}
