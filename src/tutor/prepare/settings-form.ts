/*
 * Connects the form for the AI interface with the stored tutor settings, and shows the tutor's
 * state both here and on the home page. Saving, testing and opening the tutor all pass through
 * save(), which checks the address before anything is stored. The choice between online and
 * built-in answers lives in isLocal, not in a form field, so code that changes it also calls
 * markCards. Whatever announces 'tutor' makes showState redraw.
 */
import { on } from '../../core/joints/announce'
import { $, h, setAttr, setText } from '../../core/markup/element'
import { toast } from '../../core/windows/messages'
import { homeExpanded, startPreparing } from '../../workbench/home'
import { openChat } from '../chat/chat-window'
import { OnlyThought, whyNoAnswer } from '../chat/completion'
import {
  aiState,
  connectionDot,
  connectionProblem,
  probeAi,
  provingConnection,
} from '../chat/connection'
import {
  askAI,
  completeAddress,
  hasKey,
  keyFor,
  keyLasts,
  readTutorSettings,
  saveTutorSettings,
  tutorSettings,
} from '../chat/provider'
import { PROVIDERS, type Provider } from '../chat/providers'
import { openPrep } from './prepare'

const field = (id: string) => $<HTMLInputElement>(id)
/** The teacher has chosen the built-in answers. */
let isLocal = false

function markCards() {
  $('aiCardOnline').classList.toggle('on', !isLocal)
  $('aiCardLocal').classList.toggle('on', isLocal)
}

function fillForm() {
  const { url, model, brief, guide, local } = tutorSettings()
  field('aiUrl').value = url
  field('aiModel').value = model
  // Keys are looked up by address, so this one belongs to the address just filled in.
  field('aiKey').value = keyFor(url)
  field('aiBrief').checked = brief
  field('aiGuide').checked = guide
  isLocal = local
  markCards()
}

/** Takes the form. False, with a message, when it can't be used. */
async function save(): Promise<boolean> {
  const url = completeAddress(field('aiUrl').value)
  // An empty address passes, so built-in answers can be saved without any interface.
  if (url && !url.startsWith('https:')) {
    toast('接口地址必须是 https 开头', 3000, true)
    return false
  }
  field('aiUrl').value = url
  const settings = {
    url,
    model: field('aiModel').value.trim(),
    local: isLocal,
    brief: field('aiBrief').checked,
    guide: field('aiGuide').checked,
  }
  const isKept = await saveTutorSettings(settings, field('aiKey').value.trim())
  // Settings that can't be kept still count as taken, since they hold for this session: the result
  // stays true and callers go on.
  if (!isKept) toast('浏览器不让保存：这些设置只在这次打开期间有效', 4000, true)
  return true
}

async function saveAndTell() {
  if (!(await save())) return
  if (!hasKey())
    return toast(isLocal ? '已保存，用内置知识回答' : '已保存，接口没填全，用内置模板回答', 2400)
  toast(`已保存，AI 助教将使用 ${tutorSettings().model}`, 2400)
  probeAi(true)
}

const WORD = [
  { role: 'system' as const, content: '只回复两个字：可用' },
  { role: 'user' as const, content: '测试' },
]

async function test() {
  // Testing implies the online tutor, so the choice changes before save() stores it.
  isLocal = false
  markCards()
  if (!(await save())) return
  if (!hasKey()) return toast('先把接口、密钥、模型三项填全', 3000)
  const button = $<HTMLButtonElement>('aiTest')
  button.disabled = true
  setText(button, '测试中…')
  try {
    const answer = await provingConnection(() => askAI(WORD))
    toast(`连接成功：${answer.slice(0, 20)}`, 2400)
  } catch (error) {
    // This error counts as a working connection, only without an answer to quote.
    if (error instanceof OnlyThought) toast('连接成功')
    else toast(`连接失败：${whyNoAnswer(error)}`, 5000, true)
  } finally {
    // Runs after failures too; otherwise the button would stay disabled.
    button.disabled = false
    setText(button, '测试连接')
  }
}

async function openTutor() {
  // With an unusable address the window stays open, so the user can correct it.
  if (!(await save())) return
  if (hasKey()) probeAi(true)
  openPrep(false)
  // The conversation stands in the workbench.
  if (homeExpanded()) startPreparing()
  openChat()
}

/** The key in the form was typed for the address before, unless the user has typed another one. */
function dropOldKey() {
  const key = field('aiKey')
  // The settings still hold the saved address here, as editing the field saves nothing. If the
  // field shows that address's key, it is swapped for the new address's key; a key that differs
  // was typed by hand and stays.
  if (!key.value || key.value === keyFor(tutorSettings().url)) {
    key.value = keyFor(completeAddress(field('aiUrl').value))
  }
}

function choose({ name, url, model }: Provider, chip: Element) {
  for (const other of $('aiProvChips').children) other.classList.toggle('on', other === chip)
  field('aiUrl').value = url
  field('aiModel').value = model
  // The key was typed for the host before.
  field('aiKey').value = keyFor(url)
  isLocal = false
  markCards()
  // A provider with an address lacks only the key; one without needs its address first.
  field(url ? 'aiKey' : 'aiUrl').focus({ preventScroll: true })
  const next = url
    ? `已填入 ${name} 的接口与默认模型，再填密钥即可`
    : '已切到自定义接口，把地址和模型改成你自己的'
  toast(next, 2600)
}

/** How the tutor stands, in the window and on the home page. */
function showState() {
  const { model, local } = tutorSettings()
  const now = aiState()
  const place = keyLasts() ? '密钥只保存在本机' : '密钥只在这次打开期间有效，下次要重新填'
  const words = {
    ok: `已配置：${model}（${place}）`,
    err: `接口已配置，但上次请求失败（${model}）。${connectionProblem()}`,
    pending: `已配置：${model}（还没验证通过，点「测试连接」跑一次；${place}）`,
    off: local ? '正在用内置知识回答，不连网络。' : '未配置时用内置模板回答。',
  }
  // Relies on the element's first two children being the dot and the text, in this order.
  const [dot, text] = $('pwAiStat').children
  dot.className = connectionDot()
  setText(text as HTMLElement, words[now])
  const isReady = hasKey()
  setText($('hmAiTxt'), isReady ? model : '待配置')
  $('hmAiStatus').classList.toggle('off', !isReady)
  const title = isReady
    ? `AI 教学助手 · ${model}（在主页「AI助教」→「AI 配置」里修改）`
    : '还没配置 AI 接口：在主页「AI助教」→「AI 配置」里填写'
  setAttr($('hmAiStatus'), 'title', title)
}

export function startSettingsForm() {
  field('aiUrl').placeholder = PROVIDERS[0].url
  field('aiModel').placeholder = PROVIDERS[0].model
  for (const provider of PROVIDERS) {
    const chip = h('button', { type: 'button', class: 'btn' }, provider.name)
    chip.addEventListener('click', () => choose(provider, chip))
    $('aiProvChips').append(chip)
  }
  for (const [id, local] of [
    ['aiCardOnline', false],
    ['aiCardLocal', true],
  ] as const) {
    $(id).addEventListener('click', () => {
      isLocal = local
      markCards()
      // Choosing a card saves the whole form at once, including edits in the other fields.
      saveAndTell()
    })
  }
  field('aiUrl').addEventListener('change', dropOldKey)
  $('aiSave').addEventListener('click', saveAndTell)
  $('aiTest').addEventListener('click', test)
  $('pwAiOpen').addEventListener('click', openTutor)
  on('tutor', showState)
  // Draws the state once now, without waiting for the stored settings to be read.
  showState()
  readTutorSettings().then(() => {
    fillForm()
    // Checked only after reading, because whether there is a key may depend on the stored
    // settings.
    if (hasKey()) setTimeout(() => probeAi(true), 1200)
  })
}
