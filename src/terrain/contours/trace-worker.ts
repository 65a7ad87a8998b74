/*
 * Answers the page's trace jobs on a worker thread with `trace`.
 */
import { answerCrew } from '../../core/work/crew'
import { trace } from './trace'

answerCrew(trace, ({ segments, data }) => [data, ...segments].map(({ buffer }) => buffer))
