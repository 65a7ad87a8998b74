import { $, h } from './element'

/** Names, each with its value, both as the user reads them. */
export type Facts = [name: string, value: string][]

/** Writes them into the list of class `facts` with this id. */
export function renderFacts(id: string, facts: Facts) {
  const rows = facts.flatMap(([name, value]) => [h('dt', {}, name), h('dd', {}, value)])
  $(id).replaceChildren(...rows)
}
