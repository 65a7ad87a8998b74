import { toast } from '../core/windows/messages'
import type { PageObject } from '../lesson/records/objects'
import { changeSelected } from './fields/fields'

/**
 * What is done to objects as a whole, which groups therefore take together. They all get what the one
 * that leads, the last, doesn't have yet.
 */
function switchAll(objects: readonly PageObject[], name: 'locked' | 'hideInTeach'): boolean {
  const isOn = !objects.at(-1)?.[name]
  changeSelected(() => {
    for (const object of objects) object[name] = isOn
  })
  return isOn
}

export function switchLock(objects: readonly PageObject[]) {
  const isLocked = switchAll(objects, 'locked')
  toast(isLocked ? '已锁定：画布上点不中、拖不动。在右栏可以解锁' : '已解锁', 2600)
}

export function switchInClass(objects: readonly PageObject[]) {
  const isHidden = switchAll(objects, 'hideInTeach')
  toast(isHidden ? '授课时不再显示' : '授课时恢复显示', 2000)
}
