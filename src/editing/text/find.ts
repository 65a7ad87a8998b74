import { $ } from '../../core/markup/element'
import { closePopup } from '../../core/windows/popup'
import { replaceAll } from './edit'

/** The small window that puts other words in place of some. */
export function startFind() {
  $('ttFind').addEventListener('submit', (event) => {
    event.preventDefault()
    const [wanted, other] = ['ttFindOld', 'ttFindNew'].map((id) => $<HTMLInputElement>(id).value)
    if (replaceAll(wanted, other)) closePopup()
  })
  $('ttFindClose').addEventListener('click', closePopup)
}
