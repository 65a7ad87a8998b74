import { closeDrop } from '../../core/drops'
import { $ } from '../../core/element'
import { replaceAll } from './edit'

/** The small window that puts other words in place of some. */
export function startFind() {
  $('ttFind').addEventListener('submit', (event) => {
    event.preventDefault()
    const [wanted, other] = ['ttFindOld', 'ttFindNew'].map((id) => $<HTMLInputElement>(id).value)
    if (replaceAll(wanted, other)) closeDrop()
  })
  $('ttFindClose').addEventListener('click', closeDrop)
}
