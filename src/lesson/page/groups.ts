import { newId, type PageObject } from '../records/objects'
import { slideObjects } from '../records/state'

/** Objects of a page with the same `gid` are a group: whoever selects one of them gets all. */

/** Whether an object is the other one, or of its group. */
export function isWith(object: PageObject, other: PageObject): boolean {
  return object === other || (!!object.gid && object.gid === other.gid)
}

/** An object and all others of its group; it comes last, as the one that leads. */
export function groupOf(object: PageObject): PageObject[] {
  return [...slideObjects().filter((other) => other !== object && isWith(object, other)), object]
}

/** The wrapper by which groups come whole, from every road. What was asked for still leads. */
export function withGroups(below: (objects: readonly PageObject[]) => void) {
  return (objects: readonly PageObject[]) => {
    const others = slideObjects().filter((object) => !objects.includes(object))
    const joining = others.filter((other) => objects.some((object) => isWith(object, other)))
    below([...joining, ...objects])
  }
}

/** The objects by the groups that they are of. One without a group is alone. */
export function groupsOf(objects: readonly PageObject[]): PageObject[][] {
  const groups: PageObject[][] = []
  for (const object of objects) {
    const group = groups.find(([first]) => isWith(first, object))
    if (group) group.push(object)
    else groups.push([object])
  }
  return groups
}

/** Makes the objects a group of their own. A single one is in none. */
export function bind(objects: readonly PageObject[]) {
  const gid = newId('g')
  for (const object of objects) {
    if (objects.length > 1) object.gid = gid
    else delete object.gid
  }
}
