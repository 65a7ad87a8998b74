import { publish } from './publish'
import { start } from './start'

/** What was pressed too early is pressed again. */
function pressHeld(held: Event) {
  const Kind = held.constructor as typeof Event
  held.target!.dispatchEvent(new Kind(held.type, held))
}

// Modules measure the screen as they start. Nobody sees it before all of them have.
document.documentElement.classList.remove('starting')
publish()
start()
if (window.__heldPress) pressHeld(window.__heldPress)
