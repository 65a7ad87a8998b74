import { h } from '../../core/markup/element'
import { icon } from '../../core/markup/markup'
import { askList, askNamed, askServer, type ServerOptions } from '../../core/outside/server'
import { makeSure } from '../../core/outside/server-changes'
import { ServerError } from '../../core/outside/server-errors'

/** A lesson that teachers share, or the draft of one. */
export interface Content {
  id: number
  title: string
  summary?: string
  kind?: string
  stage?: string
  /** Joined by commas. */
  tags?: string
  /** `unlisted` ones stand in no list but that of their owner. */
  visibility?: 'public' | 'unlisted'
  /** `published`, `draft`, `hidden`, or one that came later. */
  status: string
  /** On the server, or absolute; empty when there is none. */
  cover?: string
  owner_id: number
  owner_name?: string
  downloads?: number
  views?: number
  created_at?: string
  /** Bytes of its project. */
  size?: number
  hasFile?: boolean
}

/** Which of them are listed. Empty fields ask for all. */
export interface Filter {
  q: string
  kind: string
  stage: string
  sort: 'new' | 'hot'
  mine: boolean
}

const PAGE = 12

export function askContents(page: number, { mine, sort, kind, stage, q }: Filter) {
  const wishes = { mine: mine ? '1' : '', kind, stage, q }
  const wished = Object.entries(wishes).filter(([, value]) => value)
  const query = new URLSearchParams([
    ...Object.entries({ page: String(page), size: String(PAGE), sort }),
    ...wished,
  ])
  return askList<{ items: Content[]; more?: boolean }>(`/contents?${query}`, 'items')
}

/** Whether the server has no such content, or none any more. */
export const isMissing = (error: unknown) =>
  error instanceof ServerError && error.code === 'NOT_FOUND'

/** What the server has under this number; nothing when it was deleted. */
async function findContent(id: number): Promise<Content | undefined> {
  try {
    return await askNamed<Content>(`/contents/${id}`, 'id')
  } catch (error) {
    if (isMissing(error)) return undefined
    throw error
  }
}

/** Has the server change or delete an own content; `isMade` looks at what is there then. */
export const changeContent = (
  id: number,
  options: ServerOptions,
  isMade: (now?: Content) => boolean | Promise<boolean>,
) =>
  makeSure(
    `${options.method} ${id}`,
    async () => {
      await askServer(`/contents/${id}`, options)
      return undefined
    },
    async () => (await isMade(await findContent(id))) || undefined,
  )

/** Words and tags as people type them, with either comma or blanks between. */
export const splitTags = (text = '') => text.split(/[,，\s]+/).filter(Boolean)

export const kilobytes = ({ size = 0 }: Content) => Math.round(size / 1024)

/** A number behind the sign for what it counts. */
export const counted = (sign: string, title: string, count = 0) =>
  h('span', { class: 'counted', title }, icon(sign), String(count))

/** Fills a list of choices; `all` stands for no choice. */
export function fillChoices(list: HTMLSelectElement, choices: readonly string[], all?: string) {
  if (all) list.append(new Option(all, ''))
  for (const choice of choices) list.append(new Option(choice, choice))
}
