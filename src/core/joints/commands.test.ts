import { beforeAll, expect, test, vi } from 'vitest'
import { openWorkbench } from '../../../test/workbench'
import { S } from '../state/state'
import { commands, runCommand } from './commands'

const errors = vi.spyOn(console, 'error')

beforeAll(async () => {
  for (const picker of ['showSaveFilePicker', 'showOpenFilePicker'])
    vi.stubGlobal(picker, undefined)
  await openWorkbench()
})

/** Runs every command, and those that switch something twice, so that it is as before. */
async function runAll() {
  for (const { act } of commands.flatMap((command) =>
    command.on ? [command, command] : command,
  )) {
    if (act !== 'sample') runCommand(act)
    await new Promise(requestAnimationFrame)
    // Without a graphics card, each frame of the 3D view takes a while.
    if (act === 'view3d') runCommand('view2d')
  }
  expect(errors.mock.calls).toEqual([])
}

/** Each command waits for a frame, and a busy machine takes long over those of the 3D view. */
const PATIENCE = 180_000

test(
  'every command runs without an error, without terrain and with it',
  async () => {
    await runAll()
    runCommand('sample')
    await expect.poll(() => S.contours?.count, { timeout: 9000 }).toBeGreaterThan(0)
    await runAll()
  },
  PATIENCE,
)
