import type { Figure } from './map-figures'

/**
 * What school books answer, with what the open map adds. A question must hold each of the words, which are
 * patterns; `|$` after one says that it may be missing. One answer may fit several wordings.
 */
export type Lesson = [words: string | string[], answer: string, ofMap?: Figure]

/** A lesson with one wording. */
export type Wording = [words: string, answer: string, ofMap?: Figure]

export const wordings = ([words, ...rest]: Lesson) =>
  [words].flat().map((one): Wording => [one, ...rest])
