/*
 * Lets a teacher write standing requests for the AI's answers, see the system prompt and try a
 * question. Text goes from the box into storage under TUNE_KEY, and showTuning reads it back from
 * there, so its status line tells what is stored, not what is being typed.
 */
import { keep, kept } from '../../core/basics/keep'
import { $, setText } from '../../core/markup/element'
import { toast } from '../../core/windows/messages'
import { drawAnswer } from '../answers/pieces'
import { systemPrompt, TUNE_KEY } from '../answers/prompt'
import { tryAnswer } from '../chat/conversation'
import { tutorSettings } from '../chat/provider'

const box = () => $<HTMLTextAreaElement>('aiTune')

function showTuning() {
  const text = kept(TUNE_KEY) ?? ''
  const none = '还没有写要求，AI 按默认方式回答。'
  setText($('aiTuneStat'), text ? `已保存要求（${text.length} 字），每次回答都会带上。` : none)
  setText($('aiSysEcho'), systemPrompt(tutorSettings()))
}

function save() {
  const text = box().value.trim()
  // Empty text is stored as null, which is how clearing works too.
  const lasts = keep(TUNE_KEY, text || null)
  showTuning()
  if (!lasts) return toast('浏览器不让保存：这些要求只在这次打开期间有效', 4000, true)
  toast(text ? '已保存，AI 会按你的要求回答' : '已清空要求', 2200)
}

async function tryIt() {
  const question = $<HTMLTextAreaElement>('aiTestQ').value.trim()
  const echo = $('aiTestEcho')
  if (!question) return setText(echo, '先写一句想问的话。')
  setText(echo, '（思考中…）')
  const answer = await tryAnswer(question)
  // An empty answer gets a placeholder, so the waiting text never gives way to a blank space.
  echo.replaceChildren(...drawAnswer(answer.length ? answer : ['（没有得到回答）']))
  showTuning()
}

export function startTuning() {
  box().value = kept(TUNE_KEY) ?? ''
  $('aiTuneSave').addEventListener('click', save)
  $('aiTuneClear').addEventListener('click', () => {
    box().value = ''
    // Clearing takes the same path as saving, so status and message follow.
    save()
  })
  $('aiTestAsk').addEventListener('click', tryIt)
  // The prompt has the map's facts: it is written when somebody looks.
  document.querySelector('.pw-tab[data-ptab="tune"]')!.addEventListener('click', showTuning)
}
