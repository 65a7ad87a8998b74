import type { Figure } from './map-figures'

/**
 * What school books answer, with what the open map adds. A question must hold each of the words, which are
 * patterns; `|$` after one says that it may be missing.
 */
export type Lesson = [words: string, answer: string, ofMap?: Figure]
