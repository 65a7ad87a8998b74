/*
 * Lets phones ask the tutor through the server of the desktop program, and shows its address and
 * pairing code, also as a QR code. startPhone comes first: it makes the panel and registers for
 * questions. The interval in polling doubles as the mark that the server is on, and each poll
 * repaints the panel. Questions take the same way through askInChat as typed ones, and their
 * answers go back under the id they came with.
 */
import { encode } from 'uqr'
import type { RemoteInfo } from '../../app/bridge-types'
import { $, h, setText } from '../../core/markup/element'
import { reason, toast } from '../../core/windows/messages'
import { type FloatingWindow, floatingWindow } from '../../core/windows/windows'
import { phoneAnswer } from '../answers/pieces'
import { askInChat, openChat } from './chat-window'

/** What the host tells of its server, as far as it knows. */
type Info = Partial<RemoteInfo>

const POLL = 4000
/** Modules of white around the code, without which cameras don't find it. */
const QUIET = 4
const SIZE = 168

let panel: FloatingWindow | undefined
let polling: ReturnType<typeof setInterval> | undefined
/**
 * What the last poll said. Only the change from offline to online closes the panel, so it can be
 * opened again while a phone is connected.
 */
let wasOnline = false
/**
 * Address and code of the last drawing, so that polls with the same values don't build a new
 * canvas.
 */
let drawn = ''

/** Whether phones can ask: only the desktop program has the server for them. */
export const hasPhoneServer = () => !!window.Tolvane?.remoteStart

export const isPhoneServerOn = () => polling !== undefined

function drawCode(text: string): HTMLCanvasElement {
  const { data, size } = encode(text, { ecc: 'M', border: QUIET })
  // Modules get whole pixels: 37 of them, margin included, get 4 each and a canvas of 148. From 57
  // on the minimum of 3 holds, and the canvas grows beyond SIZE.
  const pixels = Math.max(3, Math.floor(SIZE / size))
  const canvas = h('canvas', { width: size * pixels, height: size * pixels })
  const pen = canvas.getContext('2d')!
  pen.fillStyle = '#fff'
  pen.fillRect(0, 0, canvas.width, canvas.height)
  pen.fillStyle = '#1f2a24'
  data.forEach((row, y) => {
    row.forEach((isDark, x) => {
      if (isDark) pen.fillRect(x * pixels, y * pixels, pixels, pixels)
    })
  })
  return canvas
}

/** The address with the pairing code, which the phone's page takes from it. */
function showCode(url: string, code: string) {
  if (!url || drawn === url + code) return
  drawn = url + code
  $('rwQr').replaceChildren(drawCode(`${url}${url.includes('?') ? '&' : '?'}c=${code}`))
}

function paint(info?: Info) {
  const isOn = isPhoneServerOn() && !!info?.ok
  const url = (isOn && (info.url || info.urls?.[0])) || ''
  const none = isOn ? '没有可用的局域网地址（检查是否连了 Wi-Fi）' : '—'
  setText($('arUrl'), url || none)
  setText($('arCode'), (isOn && info.code) || '——————')
  const failure = info?.reason ? `启动失败：${info.reason}` : '未启动'
  const state = info?.online ? '手机已连上（可以开始提问了）' : '等待手机连接…'
  setText($('arStat'), isOn ? state : failure)
  $('arStat').classList.toggle('on', isOn && !!info.online)
  if (isOn) showCode(url, info.code ?? '')
}

/** The code leaves the big screen with the first phone, or a class could pair, too. */
function followPhones({ online = false }: Info) {
  if (online && !wasOnline && panel?.isOpen()) {
    panel.close()
    toast('手机已连上，可以开始提问了。配对码已收起', 3200)
  }
  wasOnline = online
}

async function poll() {
  const info = await window.Tolvane!.remoteInfo().catch(() => undefined)
  // stop may have run during the wait, so a late reply is dropped. After a failed call the next
  // tick simply asks again.
  if (!info || !isPhoneServerOn()) return
  paint(info)
  followPhones(info)
}

function markButton() {
  const isOn = isPhoneServerOn()
  $('aiRemoteBtn').classList.toggle('on', isOn)
  setText($('aiRemoteBtn').querySelector('span')!, isOn ? '遥控已开' : '手机遥控')
}

const hint = (text: string) => setText($('aiRemoteHint'), text)

function failed(why: string) {
  hint(`启动失败：${why}`)
  toast(`手机遥控启动失败：${why}`, 4200, true)
}

async function start() {
  const button = $<HTMLButtonElement>('aiRemoteBtn')
  // Keeps a second press from starting a second interval; the finally block frees the button on
  // failure, too.
  button.disabled = true
  hint('正在启动…')
  try {
    const info = await window.Tolvane!.remoteStart()
    if (!info.ok) {
      paint(info)
      return failed(info.reason || '未知原因')
    }
    // Has to precede paint, which reads it through isPhoneServerOn and would otherwise show 未启动.
    polling = setInterval(poll, POLL)
    wasOnline = !!info.online
    panel?.open()
    paint(info)
    hint('手机打开地址 + 配对码即可提问')
    toast(`手机遥控已启动：${info.url}`, 4200)
  } catch (error) {
    failed(reason(error))
  } finally {
    button.disabled = false
    markButton()
  }
}

async function stop() {
  clearInterval(polling)
  // clearInterval leaves the variable as it is. Clearing it before the await makes a poll under
  // way drop its result.
  polling = undefined
  await window.Tolvane!.remoteStop().catch(() => {})
  markButton()
  panel?.close()
  hint('老师可用手机提问，回答同步到这边')
  paint()
  toast('手机遥控已停止', 2400)
}

/** Opens the way for phones, or shows and hides the window that tells it. */
export function togglePhone() {
  if (!isPhoneServerOn()) return start()
  if (panel?.isOpen()) panel.close()
  else panel?.open()
}

/** Each question gets exactly one answer, whatever fails. */
async function answerPhone({ id, text }: { id: string; text: string }) {
  const send = (markup: string, note: string) => window.Tolvane!.remoteAnswer(id, markup, note)
  try {
    openChat(false)
    const { answer, note } = await askInChat(text ?? '', true)
    // An empty question brings an empty answer; where that yields no markup, the words in brackets
    // go out instead.
    send(phoneAnswer(answer) || '（没有回答）', note)
  } catch (error) {
    send(phoneAnswer([`出错了：${reason(error)}`]), 'error')
  }
}

export function startPhone() {
  panel = floatingWindow($('remoteWin'), { name: 'phone' })
  const button = $<HTMLButtonElement>('aiRemoteBtn')
  if (!hasPhoneServer()) {
    button.disabled = true
    hint('手机遥控仅在桌面版可用')
    return
  }
  button.addEventListener('click', togglePhone)
  $('aiRemoteStop').addEventListener('click', stop)
  window.Tolvane!.onRemoteAsk(answerPhone)
}
