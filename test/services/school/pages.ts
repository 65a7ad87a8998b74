import { existsSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { SERVICES_KEY } from '../../../src/core/outside/services'
import { refusal, type Service } from '../answer'
import { settingFor } from '../setting'

const EDITIONS: Record<string, string> = {
  '/school/': 'app.html',
  '/school/student.html': 'student.html',
}

/** Leads a page to the services that stand where it came from. */
const SETTING = `<script>
  localStorage.setItem('${SERVICES_KEY}',
    '${JSON.stringify(settingFor('HERE'))}'.replaceAll('HERE', location.origin))
</script>`

/** The school's website: both editions of the document, as they were built last. */
export const pages: Service = ({ url }) => {
  const name = EDITIONS[url.pathname]
  if (!name) return undefined
  const file = fileURLToPath(new URL(`../../../dist/${name}`, import.meta.url))
  if (!existsSync(file)) return refusal(404, 'npm run build')
  const body = readFileSync(file, 'utf8').replace('</head>', () => `${SETTING}</head>`)
  return { status: 200, type: 'text/html; charset=utf-8', body }
}
