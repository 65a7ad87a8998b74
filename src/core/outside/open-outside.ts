import { h } from '../markup/element'

/** Opens an address outside the program. In the program's own window only the host can. */
export function openOutside(address: string) {
  if (window.Tolvane?.openOutside) window.Tolvane.openOutside(address)
  else h('a', { href: address, target: '_blank', rel: 'noopener noreferrer' }).click()
}
