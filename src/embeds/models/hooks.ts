import { $ } from '../../core/element'
import { activePage } from '../../lesson/state'
import { insertModelPage, type Side } from './insert'
import { type Model, modelOf } from './model'
import { showModelPage } from './model-pages'
import { addOwnModel, deleteOwnModel, getOwnModel, listOwnModels } from './own-models'
import { pickPlace } from './page-picker'
import { fromPlatform, type PlatformModel } from './platform-list'
import { isUsable } from './use-model'
import { viewModel } from './viewer'
import { closeWorld, openWorld } from './world'

/** A model as callers from outside name it: with an address it is one of their own. */
const named = (model: PlatformModel, address?: string): Model =>
  address ? { name: model.name, url: address, modelId: model.id } : fromPlatform(model)

/** What stands on `window` of models. */
export const modelHooks = {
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
      if (isUsable(wanted) && insertModelPage(wanted, index, side)) closeWorld()
    },
    _cards: () => $('mwGrid')?.childElementCount ?? 0,
    _addMine: (name = '测试模型', html = '<html><body>test</body></html>') =>
      addOwnModel(name, html),
    _delMine: deleteOwnModel,
  },
}
