import { number, oneOf, type Read, record, text, withDefault } from '../../core/basics/read-value'
import { isAlive } from '../../core/work/files'
import type { ObjectBase } from '../../lesson/records/objects'
import { allObjects } from '../../lesson/records/state'

export type MediaKind = 'video' | 'audio'

/** A film or a sound. On the page it is a card; it plays in class. */
export interface MediaObject extends ObjectBase {
  type: 'media'
  kind?: MediaKind
  /** The whole file as a data address, or the address of a large one, which lasts as long as this run. */
  src: string
  /** Of the file, with its extension. */
  name?: string
  /** The file isn't in the project. */
  volatile?: true
  alpha?: number
}

declare module '../../lesson/records/objects' {
  interface ObjectTypes {
    media: MediaObject
  }
}

export const presets = { kind: 'video' as MediaKind, name: '', alpha: 1 }

export const kindNames: Record<MediaKind, string> = { video: '视频', audio: '音频' }

/** Whether there is nothing to play: the project was made in an earlier run, and the file stayed outside. */
export const isMissing = ({ src }: MediaObject) => !src.startsWith('data:') && !isAlive(src)

/** Films and sounds of the lesson that stayed outside: files of it lack them. */
export const mediaLeftOut = () =>
  allObjects().filter(
    (object): object is MediaObject => object.type === 'media' && !object.src.startsWith('data:'),
  )

/** The film itself, or one of this run: a web address would tell its owner who opens the lesson. */
const film: Read<string> = (value) =>
  /^(data|blob):/.test(text(value) ?? '') ? (value as string) : undefined

export const readMedia = record(
  { src: withDefault(film, '') },
  { kind: oneOf('video', 'audio'), name: text, alpha: number },
)
