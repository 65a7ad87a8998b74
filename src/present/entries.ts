/*
 * Gathers what the parts of presenting offer into one record of start functions, one list of
 * commands and one of key handlers. Nothing is started here; the record only holds the functions
 * under their names. 'class time' stands before 'class clock' because both listen to `mode`, and
 * the clock's first tick reads the beginning that class time sets. A name used twice in the record
 * would leave only the later function.
 */
import type { Command } from '../core/joints/commands'
import { animationCommands } from './animations/commands'
import { startAnimationPane } from './animations/pane'
import { startWaiting } from './animations/waiting'
import { autoPlayCommands, autoPlayKeys, startAutoPlay } from './clock/auto-play'
import { startClassClock } from './clock/class-clock'
import { rehearsalCommands, startRehearsals } from './clock/rehearsal'
import { startTime } from './clock/time'
import { coursewareCommands } from './courseware/commands'
import { pageCommands, pageModules } from './page/entries'
import { settingsCommands, startSettingsDialog } from './settings/dialog'
import { startTeachSettings } from './settings/settings'
import { toolCommands } from './tools/commands'
import { startHeldTools } from './tools/held'
import { startInk } from './tools/ink'
import { startToolKeys, toolKeys } from './tools/keys'
import { startPen } from './tools/pen'
import { startScreen } from './tools/screen'

/** What a teacher does in front of the class. */
export const presentModules: Record<string, () => void> = {
  animations: startWaiting,
  'animation pane': startAnimationPane,
  ...pageModules,
  'class time': startTime,
  'class clock': startClassClock,
  'auto play': startAutoPlay,
  rehearsals: startRehearsals,
  'teach settings': startTeachSettings,
  'teach settings dialog': startSettingsDialog,
  'held tools': startHeldTools,
  ink: startInk,
  pen: startPen,
  'black screen': startScreen,
  'class tool keys': startToolKeys,
}

/**
 * Joined in this order with nothing dropped: two commands with the same `act` would both stay.
 */
export const presentCommands: Command[] = [
  ...animationCommands,
  ...autoPlayCommands,
  ...rehearsalCommands,
  ...settingsCommands,
  ...toolCommands,
  ...coursewareCommands,
  ...pageCommands,
]

/** The Escape that puts a tool away ends no auto play. */
export const presentKeys = [toolKeys, autoPlayKeys]
