import { startKeptPresses } from './kept-presses'
import { startModelKeys } from './keys'
import { startModelBoxes } from './model-box'
import { startModelPages } from './model-pages'
import { startPagePicker } from './page-picker'
import { startWindowPicker } from './window-picker'
import { startWorld } from './world'

/** Interactive web pages in a lesson. */
export const modelModules = {
  models: startModelBoxes,
  'model pages': startModelPages,
  'keys of models': startModelKeys,
  'kept presses': startKeptPresses,
  'page picker': startPagePicker,
  'window picker': startWindowPicker,
  'world of models': startWorld,
}
