import { isStudentEdition } from '../../core/outside/edition'
import { isInClass } from '../../core/state/mode'
import { howtoAnswer } from './howto'
import { namedElsewhere, provinceOfMap } from './lands'
import type { Answer } from './pieces'
import { FILLERS, inSchoolWords } from './said'
import { SPECIAL } from './school-words'
import { TOPICS } from './topics'

/** A class has no such box. */
const SEARCH = '找不到功能时，在窗口顶部的搜索框里搜它的名称。'

/** What only an online AI knows. Pupils can't set one up. */
const beyond = (): Answer =>
  isStudentEdition()
    ? ['这个问题我答不上来，请问问老师。这张图的地形、高程和坡度，可以问我。']
    : [
        '这个问题要由在线大模型来回答，现在还没有接好。请到主页「AI助教」→「AI 配置」里设置，再来问我。',
        '\n',
        { muted: `这张图的地形、高程和坡度现在就可以问我。${isInClass() ? '' : SEARCH}` },
      ]

/** The topics with their words, ready to be looked for. */
const READY = TOPICS.map(([words, answer]) => ({
  words: words.split(' ').map((word) => new RegExp(word, 'g')),
  answer,
}))

/** A question with blanks for the letters that words cover; nothing unless it has all of these. */
function without(words: RegExp[], question: string): string | undefined {
  const found = words.map((word) => [...question.matchAll(word)])
  if (found.some((places) => !places.length)) return undefined
  const covered = found
    .flat()
    .flatMap(({ 0: text, index }) => Array.from(text, (_, n) => index + n))
  return Array.from(question, (letter, at) => (covered.includes(at) ? ' ' : letter)).join('')
}

/** How much of a question is left open: what school books have words for counts threefold. */
const openLetters = (rest: string) =>
  (rest + (rest.match(SPECIAL) ?? []).join('').repeat(2)).replace(FILLERS, '').length

/** The topic whose words cover most of a question answers it. Other lands and subjects must be among them. */
function ofSchool(asked: string): Answer | undefined {
  const question = inSchoolWords(asked)
  const others = namedElsewhere(question)
  const isOfMap = others.length === 1 && others[0] === provinceOfMap()
  const isMeant = (rest: string) =>
    isOfMap || others.every((name) => !rest.substr(question.indexOf(name), name.length).trim())
  const fitting = READY.flatMap(({ words, answer }) => {
    const rest = without(words, question)
    return rest !== undefined && isMeant(rest) ? [{ answer, open: openLetters(rest) }] : []
  })
  const answer = fitting.sort((a, b) => a.open - b.open)[0]?.answer(question)
  return answer && isOfMap ? [`下面说的是这张图，不一定是整个${others[0]}。\n`, ...answer] : answer
}

/** An answer without any online AI: from what the workbench has measured, and from school books. */
export const localAnswer = (question: string): Answer =>
  howtoAnswer(question) ?? ofSchool(question) ?? beyond()
