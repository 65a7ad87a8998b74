/*
 * Bundles the functions for inserting, showing, listing and viewing models into one record. Many
 * entries are the imported functions themselves; the others are thin adapters that fill in
 * defaults, count what is there, or turn a platform entry into a `Model` first. Windows on a page
 * go through `insertModelWindow`, whole pages through `insertModelPage`. No state is kept here:
 * the deck and the user's own models belong to the modules that are called.
 */
import { $ } from '../../core/markup/element'
import { renderObjects } from '../../lesson/page/draw-objects'
import type { PageObject } from '../../lesson/records/objects'
import { activePage, slideObjects } from '../../lesson/records/state'
import { insertModelPage, type Side } from './insert'
import { insertFromPlatform, insertModelWindow } from './insert-window'
import { type Model, modelOf } from './model'
import { showModelPage } from './model-pages'
import type { ModelObject } from './model-window'
import { addOwnModel, deleteOwnModel, getOwnModel, listOwnModels } from './own-models'
import { pickPlace } from './page-picker'
import {
  askPlatformModels,
  fromPlatform,
  type PlatformModel,
  platformAddress,
  signedAddress,
  siteRoot,
} from './platform-list'
import { isUsable } from './use-model'
import { viewModel } from './viewer'
import { closeWindowPicker, openWindowPicker } from './window-picker'
import { closeWorld, openWorld } from './world'

const TRIAL: PlatformModel = { name: '单测模型', html: 'quenby.html', slug: 'unit' }

/** A model as callers from outside name it: with an address it is one of their own. */
const named = (model: PlatformModel, address?: string): Model =>
  address ? { name: model.name, url: address, modelId: model.id } : fromPlatform(model)

const isWindow = (object: PageObject): object is ModelObject => object.type === 'model'

/** Windows with models: no control of the program inserts one. */
const tolModel = {
  _sync: renderObjects,
  // Counts elements in the whole document, while `_pageModels` counts records of the slide.
  _nodes: () => document.querySelectorAll('.model-window').length,
  _url: (model: PlatformModel) => signedAddress(platformAddress(model)),
  _root: siteRoot,
  // A failed request gives an empty list, so a caller can't tell it from a platform without
  // models.
  _fetch: () => askPlatformModels().catch((): PlatformModel[] => []),
  _insertObj: insertModelWindow,
  // An omitted `page` is passed on as undefined, which lets `insertModelWindow` fall back to
  // `LESSON.cur`.
  _insert: (model: PlatformModel = TRIAL, page?: number) => insertFromPlatform(model, page),
  _insertLocal: (name = '单测本地模型') => insertModelWindow({ name }),
  _picker: openWindowPicker,
  _close: closeWindowPicker,
  _pageModels: () => slideObjects().filter(isWindow).length,
}

/** What stands on `window` of models. */
export const modelHooks = {
  tolModel,
  __modelPageInsert: insertModelPage,
  __modelPage: {
    sync: showModelPage,
    insert: insertModelPage,
    current: () => (modelOf(activePage()) ? activePage() : null),
  },
  __modelWorld: {
    open: openWorld,
    close: closeWorld,
    view: (model: PlatformModel, address?: string) => viewModel(named(model, address)),
    pick: pickPlace,
    mine: listOwnModels,
    _getMine: getOwnModel,
    upload: () => $('mwFile')?.click(),
    _insert(model: PlatformModel, address?: string, index?: number, side?: Side) {
      const wanted = named(model, address)
      // `insertModelPage` answers null when it inserted nothing, and the world then stays open.
      if (isUsable(wanted) && insertModelPage(wanted, index, side)) closeWorld()
    },
    _cards: () => $('mwGrid')?.childElementCount ?? 0,
    _addMine: (name = '测试模型', html = '<html><body>test</body></html>') =>
      addOwnModel(name, html),
    _delMine: deleteOwnModel,
  },
}
