/*
 * Drives the tutor's conversation through the whole workbench, from typed questions to what stands
 * on the screen. The tests share one workbench, opened once with a sample terrain, so their order
 * matters: address, key and messages of one test are still there in the next. A simulated host
 * plays the desktop program, and disturb makes the chat service answer with a chosen fault.
 */
import jsqr from 'jsqr'
import { beforeAll, expect, test, vi } from 'vitest'
import { CHAT_KEY } from '../../../test/services/chat'
import { CHAT_CASES } from '../../../test/services/chat-cases'
import { disturb, requests, secureAddress } from '../../../test/services/own-services'
import { drag, enter, isOnTop, key, nextEvent, openWorkbench, press } from '../../../test/workbench'
import type { TolvaneBridge } from '../../app/bridge-types'
import { runCommand } from '../../core/joints/commands'
import { $ } from '../../core/markup/element'
import { S } from '../../core/state/state'

/**
 * Filled when startPhone registers its listener; calling it plays a question that comes from a
 * phone.
 */
let askFromPhone: (question: { id: string; text: string }) => void
const answers = vi.fn()

/** The host of a computer whose phones can reach it. */
const host = {
  remoteStart: async () => info,
  remoteInfo: async () => info,
  onRemoteAsk(listener: typeof askFromPhone) {
    askFromPhone = listener
    return () => {}
  },
  remoteAnswer: answers,
}
/**
 * As online stays false, no poll closes the window with the pairing code while a test reads it.
 */
const info = {
  ok: true,
  port: 7860,
  code: '042731',
  online: false,
  reason: '',
  ips: ['10.0.0.5'],
  url: 'http://10.0.0.5:7860/',
  urls: [],
}

beforeAll(async () => {
  // The host has to be in place before the workbench opens: startPhone looks for remoteStart once
  // and disables the button without it.
  window.Tolvane = host as unknown as TolvaneBridge
  await openWorkbench()
  runCommand('sample')
  await vi.waitUntil(() => S.contours, 30_000)
})

const last = () => $('aiList').lastElementChild!
/**
 * A question and its typing message are appended while the press is handled, so the answer before
 * can't be taken for the new one. An error message counts as settled, too, which the test of
 * faults needs.
 */
const settled = () =>
  expect.poll(() => !last().matches('.typing, .u'), { timeout: 20_000 }).toBe(true)

async function ask(text: string): Promise<string> {
  enter('aiInput', text)
  press('aiSend')
  await settled()
  return last().textContent!
}

function fill(url: string, key: string) {
  press('ptHomeBtn')
  press('btnPrep')
  enter('aiUrl', url)
  enter('aiModel', 'class-1')
  enter('aiKey', key)
  press('pwAiOpen')
}

test('without a key the built-in answers serve, with one the AI answers from the facts', async () => {
  runCommand('tAi')
  expect(await ask('最高点多高、高差多少？')).toMatch(/1,\d{3}/)
  // A long answer begins at its top, below the question.
  await ask('这是什么地形？')
  // showLatest puts the question 12 px below the upper edge of the talk, so a limit of 40 px
  // leaves some room.
  const talk = $('aiTalk').getBoundingClientRect()
  const question = last().previousElementSibling!.getBoundingClientRect()
  expect(question.top).toBeGreaterThanOrEqual(talk.top)
  expect(question.top).toBeLessThan(talk.top + 40)
  fill(secureAddress, CHAT_KEY)
  // These words need the state ok, which only a request that reached the AI brings about.
  await expect.poll(() => $('aiWinSubTxt').textContent).toContain('已连接')
  // The window was opened from the home page, which has made room for the conversation.
  await expect.poll(() => isOnTop($('aiInput'))).toBe(true)
  const said = await ask('为什么山脉能挡住水汽？')
  expect(said).toMatch(/图上高差 1,\d{3} m/)
  expect(last().querySelector('img')).toBe(null)
  expect(last().querySelector('b')!.textContent).toBe('你问')
  await disturb({})
  // findAnswer tries howtoAnswer before it looks for a key, so this question causes no request
  // although an AI is connected.
  await ask('怎么画剖面图？')
  expect(await requests('completions')).toEqual([])
  // Looks through the values under all names, so the key can't hide in another entry.
  expect(Object.values(localStorage).join()).not.toContain(CHAT_KEY)
})

test('each fault ends in a true message, and the next question works', async () => {
  // The rows take different ways through the code: 401 has a message of its own, empty choices and
  // parts without text leave nothing to say, a message beside a code is quoted by refusalWords,
  // and a page fails in JSON.parse.
  const faults: [object, string][] = [
    [{ status: 401 }, '密钥不正确（401）'],
    [{ json: { choices: [] } }, '返回里没有回答内容'],
    [{ json: { choices: [{ message: { content: [{ type: 'image' }] } }] } }, '没有回答内容'],
    [{ json: { code: 1113, message: '账户已停用' } }, '服务商答复：账户已停用'],
    [{ status: 503 }, '服务器出错了，稍后再试'],
    [{ page: true }, '返回不是 JSON'],
  ]
  for (const [fault, words] of faults) {
    await disturb(fault)
    expect(await ask('为什么山脉能挡住水汽？')).toContain(words)
  }
  await disturb({})
  // Shows that a failed request has released the conversation: askTutor resets isBusy in its
  // finally block.
  expect(await ask('为什么山脉能挡住水汽？')).toContain('图上高差')
})

test.each(CHAT_CASES)('%s is told truly', async (_, model, key, tested, answered) => {
  runCommand('prepWindow')
  enter('aiModel', model)
  enter('aiKey', key)
  // Without this the poll could match the toast of the case before.
  $('toast').textContent = ''
  press('aiTest')
  await expect.poll(() => $('toast').textContent).toMatch(tested)
  // The expected state is derived from the pattern for the toast: 连接失败.*密钥, for instance, would
  // leave .*密钥, while a pattern without 失败 expects 已配置.
  const state = tested.source.includes('失败') ? tested.source.replace('连接失败', '') : '已配置'
  expect($('pwAiStat').textContent).toMatch(new RegExp(state))
  press('pwAiOpen')
  await expect.poll(() => isOnTop($('aiInput'))).toBe(true)
  expect(await ask('为什么山脉能挡住水汽？')).toMatch(answered)
})

test('an AI that thinks unless it is told not to is told so', async () => {
  const text = JSON.stringify({ choices: [{ message: { content: '好' } }] })
  const getText = vi.fn(async () => ({ ok: true, status: 200, text }))
  // host is the very object in window.Tolvane, so the running workbench gets the method at once.
  // It is set to undefined further down, to keep this mock out of later tests.
  Object.assign(host, { getText })
  runCommand('prepWindow')
  enter('aiUrl', 'http://elsewhere.example/v1')
  press('aiSave')
  await nextEvent()
  expect($('toast').textContent).toBe('接口地址必须是 https 开头')
  const [provider, ...others] = $('aiProvChips').children
  // Going to another provider first makes the press on the first chip a real change, and shows
  // that the chip left behind loses its mark.
  for (const chip of [others[0], provider]) press(chip)
  expect([...$('aiProvChips').children].filter((chip) => chip.matches('.on'))).toEqual([provider])
  enter('aiKey', CHAT_KEY)
  press('aiTest')
  await expect.poll(() => $('toast').textContent).toBe('连接成功：好')
  expect([$('aiTest').textContent, $('aiCardOnline').matches('.on')]).toEqual(['测试连接', true])
  Object.assign(host, { getText: undefined })
  // The mock is declared without parameters, so its calls are typed as empty and need the cast.
  const [address, { body }] = getText.mock.calls[0] as unknown as [string, { body: string }]
  expect(new URL(address).host).toBe('api.deepseek.com')
  expect(JSON.parse(body).thinking).toEqual({ type: 'disabled' })
  // Brings back the address and key that the next test starts from.
  fill(secureAddress, CHAT_KEY)
})

test('the key stays with the host that it was typed for', async () => {
  runCommand('prepWindow')
  enter('aiUrl', 'https://elsewhere.example/v1')
  // Another host empties the field, and the address typed next brings the key back.
  expect($<HTMLInputElement>('aiKey').value).toBe('')
  enter('aiUrl', secureAddress)
  expect($<HTMLInputElement>('aiKey').value).toBe(CHAT_KEY)
  press('prepClose')
  fill('https://elsewhere.example/v1', '')
  // Without a key aiState answers off, whatever the last request brought. From here on questions
  // are answered by the built-in templates.
  await expect.poll(() => $('aiWinSubTxt').textContent).toContain('离线')
  runCommand('prepWindow')
  expect($<HTMLInputElement>('aiKey').value).toBe('')
  press('prepClose')
})

test('a tab of the window before class opens by a press on its words', () => {
  runCommand('prepWindow')
  const tab = (name: string) =>
    $('prepWin').querySelector<HTMLElement>(`.pw-tab[data-ptab=${name}]`)!
  press(tab('tune'))
  // The event's target is now the span inside the tab, not the tab that carries the name.
  press(tab('cfg').querySelector('span')!)
  expect([$('pwPaneCfg'), $('pwPaneTune')].map((pane) => pane.checkVisibility())).toEqual([
    true,
    false,
  ])
  press('prepClose')
})

test('what the teacher wants of the answers goes along with each question, until it is cleared', async () => {
  runCommand('prepWindow')
  press($('prepWin').querySelector('.pw-tab[data-ptab=tune]')!)
  const told = () => [$('aiTuneStat').textContent, $('aiSysEcho').textContent.includes('多用比喻')]
  enter('aiTune', ' 多用比喻 ')
  press('aiTuneSave')
  // Six characters were typed, but the blanks at both ends don't count, which leaves 4.
  expect(told()).toEqual(['已保存要求（4 字），每次回答都会带上。', true])
  enter('aiTestQ', '最高点多高？')
  press('aiTestAsk')
  await expect.poll(() => $('aiTestEcho').textContent).toMatch(/1,\d{3} m/)
  press('aiTuneClear')
  expect(told()).toEqual(['还没有写要求，AI 按默认方式回答。', false])
  press('prepClose')
})

test('the conversation fits into the right column', async () => {
  const dock = $('aiWin').querySelector('.window-dock')!
  press(dock)
  const [column, chat] = [$('right'), $('aiWin')].map((part) => part.getBoundingClientRect())
  expect(chat.left).toBeGreaterThanOrEqual(column.left)
  expect(chat.right).toBeLessThanOrEqual(column.right)
  const isEndSeen = () =>
    last().getBoundingClientRect().bottom <= $('aiTalk').getBoundingClientRect().bottom
  // Docking changes the size of the talk, and its ResizeObserver scrolls only after layout, so the
  // end may come into sight a little later.
  await expect.poll(isEndSeen).toBe(true)
  press(dock)
  await expect.poll(isEndSeen).toBe(true)
  key('Escape')
  await expect.poll(() => $('btnAiTop').classList.contains('on')).toBe(false)
  press('btnAiTop')
})

test('a phone reads the code, asks, and gets plain text with emphasis', async () => {
  press('aiRemoteBtn')
  await expect.poll(() => $('rwQr').querySelector('canvas')).toBeTruthy()
  const { width, height } = $('rwQr').querySelector('canvas')!
  const pen = $('rwQr').querySelector('canvas')!.getContext('2d')!
  // Decodes the drawn pixels as a camera would, so margin, colours and module size are tested
  // along with the text.
  const code = jsqr(pen.getImageData(0, 0, width, height).data, width, height)
  expect(code!.data).toBe('http://10.0.0.5:7860/?c=042731')
  const told = ['arUrl', 'arCode', 'arStat'].map((id) => $(id).textContent)
  expect(told).toEqual([info.url, info.code, '等待手机连接…'])
  const focused = document.activeElement
  askFromPhone({ id: 'r1', text: '这里<b>陡不陡</b>？' })
  // The first question has set isBusy before its first await, so this one is refused at once. Its
  // answer overtakes that of r1, which waits for a pause; hence r2 comes first below.
  askFromPhone({ id: 'r2', text: '还有呢？' })
  await expect.poll(() => answers.mock.calls.length).toBe(2)
  expect(answers.mock.calls[0]).toEqual(['r2', expect.stringContaining('稍等'), 'busy'])
  expect(answers.mock.calls[1]).toEqual(['r1', expect.stringContaining('<b>结论</b>'), ''])
  // A question from a phone opens the chat without taking the focus from whoever types at the
  // computer.
  expect(document.activeElement).toBe(focused)
})

test('in class the window makes way for the bar, wherever it stood before', async () => {
  const head = $('aiWin').querySelector('.window-head')!
  // Starts from a place that the user chose, at the lower edge; what counts is that nothing covers
  // the exit button in class.
  drag([head, { x: innerWidth * 0.7, y: innerHeight }])
  runCommand('teachStart')
  await expect.poll(() => isOnTop($('teachExit'))).toBe(true)
  press('teachExit')
})
