import { fileURLToPath } from 'node:url'
import { playwright } from '@vitest/browser-playwright'
import { defineConfig } from 'vitest/config'
import { chromiumPath } from './tools/chromium.ts'
import { documentBody } from './tools/document.ts'

const source = fileURLToPath(new URL('./src', import.meta.url))

// Every test file opens the whole program. Where nothing changes meanwhile, the browser fetches it once.
const headers: Record<string, string> = process.argv.includes('run')
  ? { 'Cache-Control': 'max-age=3600' }
  : {}

export default defineConfig({
  plugins: [documentBody(source)],
  server: { fs: { allow: ['.'] }, headers },
  test: {
    globalSetup: './test/services/setup.ts',
    // On a busy machine the program answers late, but it does.
    expect: { poll: { timeout: 15_000 } },
    projects: [
      {
        extends: true,
        // Found while tests run, a package would make their page load anew.
        optimizeDeps: { include: ['d3-dsv', 'idb-keyval'] },
        test: {
          name: 'page',
          include: ['src/**/*.test.ts', 'test/**/*.test.ts'],
          exclude: ['src/app/**'],
          setupFiles: ['./test/own-storage.ts'],
          testTimeout: 60_000,
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            viewport: { width: 1366, height: 768 },
            provider: playwright({
              launchOptions: {
                executablePath: chromiumPath(),
                // Tests press by events of their own, which don't count as presses of a user.
                args: ['--autoplay-policy=no-user-gesture-required'],
              },
            }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      {
        extends: true,
        test: {
          name: 'node',
          environment: 'node',
          // Some build the program first and run it in browsers of its own, beside all other tests.
          hookTimeout: 60_000,
          testTimeout: 150_000,
          alias: { electron: `${source}/app/platform/electron.ts` },
          include: ['src/app/**/*.test.ts', 'tools/**/*.test.ts'],
        },
      },
    ],
  },
})
