import { toast } from '../core/messages'
import type { PageObject } from '../lesson/objects'
import { changeSelected } from './fields'

/**
 * What is done to objects as a whole, which groups therefore take together. They all get what the one
 * that leads, the last, doesn't have yet.
 */

export function switchLock(objects: readonly PageObject[]) {
  const locked = !objects.at(-1)?.locked
  changeSelected(() => {
    for (const object of objects) object.locked = locked
  })
  toast(locked ? '已锁定：画布上点不中、拖不动。在右栏可以解锁' : '已解锁', 2600)
}

export function switchInClass(objects: readonly PageObject[]) {
  const hideInTeach = !objects.at(-1)?.hideInTeach
  changeSelected(() => {
    for (const object of objects) object.hideInTeach = hideInTeach
  })
  toast(hideInTeach ? '授课时不再显示' : '授课时恢复显示', 2000)
}
