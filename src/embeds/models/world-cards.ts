/*
 * Builds the cards for models of the platform and for the user's own. Both kinds are first brought
 * into the form of `Shown`, with the model as lessons keep it, and then drawn by the same `card`.
 * The cards change nothing themselves: their buttons call the `CardActs` that the caller hands in.
 */
import boxSvg from 'lucide-static/icons/box.svg?raw'
import deleteSvg from 'lucide-static/icons/x.svg?raw'
import { h } from '../../core/markup/element'
import { icon, iconButton } from '../../core/markup/markup'
import type { Model } from './model'
import type { OwnModel } from './own-models'
import { fromPlatform, onSite, type PlatformModel } from './platform-list'

/** What a card does with its model. */
export interface CardActs {
  view(model: Model): void
  insert(model: Model): void
  remove(model: OwnModel): void
}

/** More of a line or a label doesn't fit. */
const LINE = 52
/**
 * Counted in characters: of a label with 12, the first 8 are shown.
 */
const LABEL = 8

export function coverPicture(cover?: string) {
  // Pictures that carry their own data are used as they are. Others go through `onSite`, which
  // leaves a whole web address alone and puts a path such as `/covers/a.png` below the website.
  // With no server known, a path comes out empty and there is no picture.
  const address = cover && (/^(data|blob):/i.test(cover) ? cover : onSite(cover))
  if (!address) return null
  const picture = h('img', {
    src: address,
    alt: '',
    loading: 'lazy',
    referrerpolicy: 'no-referrer',
  })
  // The cube behind it stands for a picture that doesn't come.
  picture.addEventListener('error', () => picture.remove())
  return picture
}

interface Shown {
  model: Model
  name?: string
  cover?: string
  line?: string
  labels: string[]
}

/**
 * `own` is given only for the user's models. It brings the badge and the delete button, and it is
 * the record that `remove` gets, whereas `view` and `insert` get the lesson's form of the model.
 */
function card({ model, name, cover, line, labels }: Shown, acts: CardActs, own?: OwnModel) {
  const title = name || '未命名模型'
  const view = () => acts.view(model)
  const look = { type: 'button', class: 'mw-cover', title: '单独使用', 'aria-label': title }
  const small = labels.map((label) => h('span', {}, label.slice(0, LABEL)))
  return h(
    'article',
    { class: 'mw-card' },
    h('button', { ...look, onclick: view }, icon(boxSvg), coverPicture(cover)),
    h('b', {}, title),
    line && h('p', {}, line.slice(0, LINE)),
    h('div', { class: 'mw-labels' }, own && h('span', { class: 'own' }, '本地模型'), ...small),
    h(
      'footer',
      {},
      h('button', { type: 'button', class: 'btn', onclick: view }, '单独使用'),
      h(
        'button',
        {
          type: 'button',
          class: 'btn primary',
          'data-edition': 'teacher',
          onclick: () => acts.insert(model),
        },
        '插入课件',
      ),
      own && iconButton('从我的模型里删除', deleteSvg, { onclick: () => acts.remove(own) }),
    ),
  )
}

export function platformCard(model: PlatformModel, acts: CardActs) {
  const { name, cover, tagline: line, tags = [] } = model
  // Two tags at most: of three, the last isn't shown, though the search in the dialog still finds
  // the model by it.
  return card({ model: fromPlatform(model), name, cover, line, labels: tags.slice(0, 2) }, acts)
}

/** An own model as lessons keep it. */
const fromOwn = ({ id, name }: OwnModel): Model => ({ name, modelId: id, url: '', slug: '' })

export const ownCard = (own: OwnModel, acts: CardActs) =>
  card({ model: fromOwn(own), name: own.name, labels: [] }, acts, own)

/** What stands in a grid without cards. */
export const gridNote = (head: string, text: string) =>
  h('p', { class: 'mw-note' }, h('b', {}, head), text)
