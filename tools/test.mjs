// npm test: everything that must hold before a change is shared.
import { ensureBrowser, ensureChineseFont, ensurePackages, run } from './setup.mjs'

ensurePackages()
// Set before the steps start, because a child process receives its environment at launch.
process.env.CHROMIUM = await ensureBrowser()
ensureChineseFont()

const steps = [
  ['types', 'npm', ['run', '-s', 'types']],
  ['lint', 'npm', ['run', '-s', 'lint']],
  ['build', 'npm', ['run', '-s', 'build']],
  ['tests', 'npm', ['run', '-s', 'unit']],
  ['packages', 'npm', ['run', '-s', 'trypackage']],
  ['self-test of the built program', 'npm', ['run', '-s', 'selftest']],
]

/**
 * The filter does the running: steps go one after another, and a failure doesn't stop later ones,
 * so one run reports them all.
 */
const failed = steps.filter(([name, command, args]) => {
  console.log(`\n── ${name}`)
  return !run(command, args)
})

for (const [name] of failed) console.error(`Failed: ${name}`)
console.log(`\n${steps.length - failed.length} passed, ${failed.length} failed`)
// Unlike process.exit(), this lets pending output finish.
process.exitCode = failed.length ? 1 : 0
