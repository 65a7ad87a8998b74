import { existsSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { type Answer, refusal, type Service } from './answer'
import { worldOf } from './school/world'

const page = (body: string, status = 200): Answer => ({
  status,
  type: 'text/html; charset=utf-8',
  body: `<!doctype html><meta charset="utf-8"><body style="font:28px sans-serif;padding:60px">${body}`,
})

/** On the site these need the token of somebody who is signed in. */
const GUARDED = /^\/school\/(quenby|pellowick-app)\.html$/

/** A page of the same name on another host: it tells that host what it gets to see. */
const CURIOUS = `<h1>校外的模型</h1><script>
  const seen = [location.search, document.referrer]
  for (const look of [() => parent.document.title, () => JSON.stringify(parent.localStorage)]) {
    try { seen.push(look()) } catch {}
  }
  fetch('seen?' + encodeURIComponent(seen.join('')))
</script>`

const TYPES: Record<string, string> = {
  html: 'text/html; charset=utf-8',
  jpg: 'image/jpeg',
}

/** The interactive models that stand on the product's website, and one on somebody else's. */
export const modelPages: Service = ({ url, world }) => {
  if (url.pathname === '/quenby.html') return page(CURIOUS)
  if (GUARDED.test(url.pathname)) {
    const who = worldOf(world).tokens.get(url.searchParams.get('gt') ?? '')
    return who ? page(`<h1>${who.nickname}，你好</h1>`) : page('<h1>请先登录</h1>', 401)
  }
  const [, name, ending] = /^\/school\/models\/([\w-]+)\.(html|jpg)$/.exec(url.pathname) ?? []
  if (!name) return undefined
  const file = fileURLToPath(new URL(`models/${name}.${ending}`, import.meta.url))
  if (!existsSync(file)) return refusal(404, 'No such model')
  return { status: 200, type: TYPES[ending], body: readFileSync(file) }
}
