import type { Command } from '../core/commands'
import { animationCommands } from './animations/commands'
import { startAnimationPane } from './animations/pane'
import { startWaiting } from './animations/waiting'
import { coursewareCommands } from './courseware/commands'
import { pageCommands, pageModules } from './page/entries'

/** What a teacher does in front of the class. */
export const presentModules: Record<string, () => void> = {
  animations: startWaiting,
  'animation pane': startAnimationPane,
  ...pageModules,
}

export const presentCommands: Command[] = [
  ...animationCommands,
  ...coursewareCommands,
  ...pageCommands,
]
