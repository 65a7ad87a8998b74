import { keep, keptRecord } from '../../core/basics/keep'
import { listOf, type Read, record, text } from '../../core/basics/read-value'
import { askServer, type ServerOptions, withoutToken, withToken } from '../../core/outside/server'
import { serverAddress } from '../../core/outside/server-address'
import { type Model, webAddress } from './model'

/** A model of the platform, as its list has it. Each field may be missing. */
export interface PlatformModel {
  id?: string
  slug?: string
  name?: string
  /** Path of its page below the site, or a whole address; `landing` where this is empty. */
  html?: string
  landing?: string
  /** Path of a picture below the site, or a whole address. */
  cover?: string
  tagline?: string
  desc?: string
  tags?: string[]
  /** Product line. */
  line?: string
}

/** Still on the list, but no longer offered. */
const WITHDRAWN = 'heliu-quenby-3d'

const word: Read<string> = (value) => (typeof value === 'number' ? String(value) : text(value))

const readModel = record<PlatformModel>(
  {},
  {
    id: word,
    slug: text,
    name: text,
    html: text,
    landing: text,
    cover: text,
    tagline: text,
    desc: text,
    tags: listOf(text),
    line: text,
  },
)

/** Where the server's models are, by its last answer. */
const ADDRESSES = 'tolvane.models.listed.v1'

interface Listed {
  server: string
  addresses: string[]
}

/** All of them, withdrawn ones too. */
async function askList(options?: ServerOptions): Promise<PlatformModel[]> {
  const server = serverAddress()
  const answer = await askServer<{ models?: unknown; items?: unknown }>('/models', options)
  const models = listOf(readModel)(answer.models ?? answer.items) as PlatformModel[] | undefined
  // Networks answer in place of the server, too: that is no list.
  if (!models) return []
  const addresses = models.map((model) => fromPlatform(model).url)
  keep(ADDRESSES, JSON.stringify({ server, addresses }))
  return models
}

/** The models that the platform offers. Fails with a message when it can't be asked. */
export async function askPlatformModels(): Promise<PlatformModel[]> {
  return (await askList()).filter(({ slug }) => slug !== WITHDRAWN)
}

/** So long the list is waited for before a model opens, in ms. */
const LONGEST = 8000

/** The answer that all models of this run go by, and whose it is. */
let asked: { server: string; answer: Promise<unknown> } | undefined

/**
 * Whether the page at an address is one of the platform's. Where the server doesn't answer, its last list
 * counts.
 */
export async function isListed(address: string): Promise<boolean> {
  const server = serverAddress()
  if (asked?.server !== server) {
    const answer = askList({ limit: LONGEST }).catch(() => (asked = undefined))
    asked = { server, answer }
  }
  await asked.answer
  const listed = keptRecord<Listed>(ADDRESSES)
  return listed.server === server && !!listed.addresses?.includes(address)
}

/** Address of the platform's website, without a slash at its end; empty when none is known. */
export const siteRoot = () => serverAddress().replace(/\/api$/, '')

/** A path below the website as a whole address. */
export function onSite(path: string): string {
  if (/^https?:\/\//i.test(path)) return path
  return siteRoot() && `${siteRoot()}/${path.replace(/^\/+/, '')}`
}

/** Where a model of the platform is, without a token; empty when no server is known. */
export const platformAddress = ({ html, landing }: PlatformModel) => onSite(html || landing || '')

/**
 * The pages of the website that only show themselves to somebody signed in. Others get no token: users
 * have put some of them there.
 */
const GUARDED = /(^|\/)(quenby|pellowick-app)\.html$/i

export const isGuarded = (address: string) => GUARDED.test(address.split(/[?#]/)[0])

/** The address that a frame or a user opens, with the token where the page needs it. */
export const signedAddress = (address: string) =>
  isGuarded(address) ? withToken(address) : withoutToken(address)

/** A model of the platform as lessons keep it. */
export function fromPlatform(model: PlatformModel): Model {
  const { name, slug = '', id = '' } = model
  const url = platformAddress(model)
  return { name: name || slug || '模型', url: webAddress({ url }) ?? '', slug, modelId: id }
}
