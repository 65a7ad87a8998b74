import { recordOf, text } from '../../core/basics/read-value'
import { withoutToken } from '../../core/outside/server'
import { allObjects, LESSON, type Page, type PageState } from '../../lesson/records/state'

/** An interactive web page in a lesson, as its page or window keeps it. */
export interface Model {
  name?: string
  /** Where it is, never with a token. An own model needs none. */
  url?: string
  /** The platform's name for it. */
  slug?: string
  /** Which of the user's own models it is; of others, the platform's id. */
  modelId?: string
  /** Older programs took it for a file by this. Now its address tells. */
  local?: boolean
  volatile?: boolean
}

export interface ModelPage extends Page {
  type: 'model'
  model: Model
}

export const nameOfModel = ({ name }: Model) => name || '模型'

/**
 * The address as one of the web; nothing for all others, such as those that hold a script. Old files may
 * hold a token, which is nobody else's business.
 */
export function webAddress({ url = '' }: Model): string | undefined {
  if (!/^https?:/i.test(url)) return undefined
  try {
    return withoutToken(new URL(url).href)
  } catch {
    return undefined
  }
}

/** The user's own model that it is, if any. */
export const ownIdOf = (model: Model) => (webAddress(model) ? undefined : model.modelId)

const isModelPage = (page: PageState & { type?: string }): page is ModelPage =>
  page.type === 'model'

/** The model of a page that is one. Files may hold anything there. */
export function modelOf(page?: PageState): Model | undefined {
  return page && isModelPage(page) ? (recordOf(text)(page.model) ?? {}) : undefined
}

/** Every model in the lesson, on pages and in windows. */
export const allModels = (): Model[] => [
  ...LESSON.slides.flatMap((page) => modelOf(page) ?? []),
  ...allObjects().filter((object) => object.type === 'model'),
]
