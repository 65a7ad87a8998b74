import { commands, findCommand } from '../../core/joints/commands'
import { $ } from '../../core/markup/element'
import { isStudentEdition } from '../../core/outside/edition'
import { editingCommands } from '../../editing/entries'
import { embedCommands } from '../../embeds/entries'
import { worldCommand } from '../../embeds/models/world'
import { enterMapWorkspace } from '../../lesson/deck/modes'
import { lessonCommands } from '../../lesson/entries'
import { objectCommands } from '../../objects/entries'
import { presentCommands } from '../../present/entries'

/*
 * The edition for pupils makes maps and hands them in. What it lacks are commands that don't exist
 * there; markup that only one edition shows bears `data-edition`.
 */

/** Pupils have neither lessons nor pages to put things on. Models can be used by themselves. */
const ofLessons = () =>
  [
    ...[...lessonCommands, ...presentCommands],
    ...[...objectCommands, ...editingCommands, ...embedCommands],
  ].filter((command) => command !== worldCommand)

/** Commands for teachers besides. */
const OF_TEACHERS = ['clsCreate', 'remote']

/** Whatever would begin to prepare or to teach leads to the map. */
export const toMapWorkspace =
  <A extends unknown[]>(below: (...args: A) => void) =>
  (...args: A) => {
    if (isStudentEdition()) enterMapWorkspace()
    else below(...args)
  }

export function startStudentEdition() {
  if (!isStudentEdition()) return
  document.body.classList.add('tol-student')
  $('btnStart').title = '进入制图工作区：左侧选数据源与参数，图例在画布左下角'
  // Its window is no place to prepare lessons here.
  findCommand('prepWindow')!.label = '常用入口'
  const missing = new Set([...ofLessons().map(({ act }) => act), ...OF_TEACHERS])
  commands.splice(0, commands.length, ...commands.filter(({ act }) => !missing.has(act)))
}
