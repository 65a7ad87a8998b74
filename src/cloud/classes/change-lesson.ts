import type { ServerOptions } from '../../core/outside/server'
import { askChange } from '../../core/outside/server-changes'
import type { Lesson } from './records'
import { askLessons } from './refresh'

/** A lesson by its number, and that of its class. */
export interface LessonPlace {
  lesson: number
  ofClass: number
}

/** Has the server change a lesson; `path` goes on from its own, and `isMade` looks at how it stands then. */
export const changeLesson = (
  { lesson, ofClass }: LessonPlace,
  path: string,
  options: ServerOptions,
  isMade: (now?: Lesson) => boolean,
) =>
  askChange<{ items: Lesson[] }>(`/lessons/${lesson}${path}`, options, {
    isMade: ({ items }) => isMade(items?.find(({ id }) => id === lesson)),
    look: async () => ({ items: await askLessons(ofClass) }),
    isMute: true,
  })
