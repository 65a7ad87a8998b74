/**
 * Runs the local stand-in for all outside services until it is stopped: terrain tiles, boundaries,
 * basemap, features and places, all of one made-up land that fits together.
 *
 *   node tools/services.mjs [port]
 *
 * prints the line to run in the document's console (or before it loads), after which the document
 * asks these services; `localStorage.removeItem('tolvane.services.v1')` leads it back to the
 * public ones. What a test can disturb is told in `test/services/setting.ts`.
 */
import { fileURLToPath } from 'node:url'
import { runnerImport } from 'vite'

const root = fileURLToPath(new URL('..', import.meta.url))
const load = async (file) =>
  (await runnerImport(`${root}${file}`, { root, configFile: false, logLevel: 'error' })).module

const { startServices } = await load('test/services/server.ts')
const { settingFor } = await load('test/services/setting.ts')
const { SERVICES_KEY } = await load('src/core/services.ts')

const { http, https } = await startServices(Number(process.argv[2] ?? 4810)).catch((error) => {
  console.error(`The services did not start: ${error.message}. Another port may be free.`)
  process.exit(1)
})
console.log(`Local services listen at ${http} and ${https}. In the document's console:\n`)
console.log(`localStorage.setItem('${SERVICES_KEY}', '${JSON.stringify(settingFor(http))}')`)
