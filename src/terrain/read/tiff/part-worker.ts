/*
 * Unpacks image parts for a crew.
 */
import { answerCrew } from '../../../core/work/crew'
import { type Part, readPart } from './part'

// No room is passed, so each part gets its own buffer.
answerCrew(
  (part: Part) => readPart(part),
  ({ samples }) => [samples.buffer],
)
