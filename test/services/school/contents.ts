/*
 * Stores and serves shared lessons and pupils' works. A payload or cover is either text that was
 * uploaded or a place, from which the project or picture is made on request. Reading goes through
 * shown, changing through owned, and asContent shapes a record for the answer without its file.
 * Lists live in world.contents, newest first as they are added.
 */
import { latOfPx, lonOfPx, pxOfLat, pxOfLon } from '../../../src/core/basics/geodesy'
import { heightAt } from '../land'
import { mapTile } from '../pictures'
import { byId, type Call, Download, pick, Refusal, type Routes, signedIn, teaching } from './route'
import { timeOf } from './values'
import { handIn, maySee } from './works'
import { type Account, type Content, newId, type Place, type World } from './world'

const LARGEST = 4 * 1024 * 1024
const LARGEST_COVER = 400 * 1024

const ZOOM = 11
/** When the lessons were made: they are the same each time they are asked for. */
const PUBLISHED = Date.UTC(2026, 8, 1)
const SIDE = 256

/** The map tile around a place, and the land in it as a project. */
function tileAt({ lon, lat }: Place) {
  const world = SIDE * 2 ** ZOOM
  // The whole map is 256 · 2^11 = 524,288 pixels wide at this zoom. Dividing a pixel position by
  // 256 and rounding down gives the number of the tile.
  const [x, y] = [pxOfLon(lon, world), pxOfLat(lat, world)].map((at) => Math.floor(at / SIDE))
  return { z: ZOOM, x, y }
}

function projectAt(title: string, place: Place): string {
  const world = SIDE * 2 ** ZOOM
  const { x, y } = tileAt(place)
  const [xll, xur] = [x, x + 1].map((at) => lonOfPx(at * SIDE, world))
  // Rows count from north to south, so the edge at y is the upper latitude and the one at y + 1
  // the lower.
  const [yur, yll] = [y, y + 1].map((at) => latOfPx(at * SIDE, world))
  const step = 1 / SIDE
  // Cells run row by row from the north-west corner, each measured at its centre: n = 257 is
  // column 1, row 1, taken at 1.5 / 256 of the width and height.
  const heights = Float32Array.from({ length: SIDE * SIDE }, (_, n) =>
    heightAt(
      xll + ((n % SIDE) + 0.5) * step * (xur - xll),
      yur - (Math.floor(n / SIDE) + 0.5) * step * (yur - yll),
    ),
  )
  // 256 · 256 heights of 4 bytes are 262,144 bytes, or 349,528 characters in base64. The size that
  // asContent gives for a place comes from this.
  const data = Buffer.from(heights.buffer).toString('base64')
  // A degree of longitude is about 111,320 m at the equator and shrinks with the cosine of the
  // latitude. At 30° a tile of 360 / 2048 degrees gives cells of about 66 m.
  const cellSize = ((xur - xll) * 111_320 * Math.cos((place.lat * Math.PI) / 180)) / SIDE
  const grid = { cols: SIDE, rows: SIDE, cellSize, xll, xur, yll, yur, name: title, data }
  const layers = [{ id: 1, name: title, demKey: 'terrain' }]
  const views = [{ x: SIDE / 2, y: SIDE / 2, k: 1.6, w: 800 }]
  const record = { v: 1, name: title, ts: PUBLISHED, views, layers, demPool: { terrain: grid } }
  return JSON.stringify(record)
}

const projectOf = ({ title, payload }: Content) =>
  typeof payload === 'object' ? projectAt(title, payload) : payload

function asContent({ accounts }: World, content: Content) {
  const { owner, payload, cover, class_id: _class, lesson_id: _lesson, ...record } = content
  // The marks of a work are left out of this general answer.
  const { review: _review, picked: _picked, score: _score, comment: _comment, ...about } = record
  return {
    ...about,
    owner_id: owner,
    owner_name: byId(accounts, owner).nickname,
    cover: cover ? `/contents/${content.id}/cover` : '',
    hasFile: !!payload,
    // The project of a place is made when it is fetched.
    size: typeof payload === 'string' ? payload.length : payload ? 350_000 : 0,
  }
}

/**
 * Visibility is not asked here: a published lesson that is not public stays out of the shared
 * list, but opens for those who have its id.
 */
const isPublic = ({ status, class_id }: Content) => status === 'published' && !class_id

/** The content in the path, for whoever may see it. */
function shown({ world, ids, asking }: Call): Content {
  const content = byId(world.contents, ids[0])
  if (isPublic(content) || content.owner === asking?.id) return content
  if (!asking) throw new Refusal(401, 'NOT_SIGNED_IN')
  // Answers as if the content did not exist, so a stranger does not learn that the id is in use.
  if (!content.class_id || !maySee(world, content, asking)) throw new Refusal(404, 'NOT_FOUND')
  return content
}

function owned(call: Call): Content {
  const content = byId(call.world.contents, call.ids[0])
  if (content.owner !== signedIn(call).id) throw new Refusal(403, 'NOT_OWNER')
  return content
}

function checkSize({ payload = '', cover = '' }: { payload?: string; cover?: string }) {
  if (payload.length > LARGEST || cover.length > LARGEST_COVER) throw new Refusal(413, 'TOO_LARGE')
}

const FIELDS = ['title', 'summary', 'kind', 'stage', 'tags', 'visibility', 'status'] as const

function create(call: Call) {
  const { world, body } = call
  checkSize(body)
  const plain = { stage: '', tags: '', visibility: 'public', status: 'published' } as const
  const counts = { downloads: 0, views: 0, created_at: timeOf() }
  const marks = { review: '', picked: false, score: null, comment: '' } as const
  // A work for a class is put together by handIn; anything else becomes a lesson of the calling
  // teacher.
  const given =
    body.scope === 'class'
      ? handIn(call)
      : {
          id: newId(world),
          owner: teaching(call).id,
          ...pick<Content>(body, ...FIELDS, 'payload', 'cover'),
        }
  // Later spreads win, so what was given replaces the defaults, and fields that were not sent keep
  // them.
  const content = {
    title: '',
    summary: '',
    kind: '',
    ...plain,
    ...counts,
    ...marks,
    ...given,
  } as Content
  world.contents.unshift(content)
  return asContent(world, content)
}

function list(call: Call) {
  const account: Account = teaching(call)
  const { world, query } = call
  // Pages count from 0, and a missing or empty size means 12. With 15 finds, page 1 holds the last
  // 3 and more is false.
  const [page, size] = [Number(query.get('page')), Number(query.get('size') || 12)]
  const words = query.get('q') ?? ''
  // With mine set, teachers see their drafts too, but no works of a class.
  const fits = (content: Content) =>
    (query.get('mine')
      ? content.owner === account.id && !content.class_id
      : isPublic(content) && content.visibility === 'public') &&
    (['kind', 'stage'] as const).every(
      (name) => !query.get(name) || query.get(name) === content[name],
    ) &&
    [content.title, content.summary, content.tags].some((text) => text.includes(words))
  // filter makes a new array, so the sort below leaves the order of world.contents alone.
  const found = world.contents.filter(fits)
  found.sort((a, b) =>
    query.get('sort') === 'hot'
      ? b.downloads - a.downloads
      : b.created_at.localeCompare(a.created_at),
  )
  const items = found.slice(page * size, (page + 1) * size)
  return {
    items: items.map((one) => asContent(world, one)),
    more: found.length > (page + 1) * size,
  }
}

export const contents: Routes = {
  'GET /contents': list,
  'POST /contents': create,
  'GET /contents/:id': (call) => asContent(call.world, shown(call)),

  'PATCH /contents/:id': (call) => {
    // Comes before the change, so a file that is too large leaves the content as it was.
    checkSize(call.body)
    Object.assign(owned(call), pick<Content>(call.body, ...FIELDS, 'payload', 'cover'))
  },

  'DELETE /contents/:id': (call) => {
    const { id } = owned(call)
    call.world.contents = call.world.contents.filter((one) => one.id !== id)
  },

  'POST /contents/:id/hit': (call) => {
    shown(call).views++
  },

  'GET /contents/:id/data': (call) => {
    signedIn(call)
    const content = shown(call)
    const payload = projectOf(content)
    if (!payload) throw new Refusal(404, 'NO_FILE')
    // Counted only once there is a file to hand out.
    content.downloads++
    return { payload }
  },

  'GET /contents/:id/cover': async (call) => {
    const { cover } = shown(call)
    if (!cover) throw new Refusal(404, 'NOT_FOUND')
    if (typeof cover === 'string') return Download.fromAddress(cover)
    return new Download('image/png', await mapTile('satellite', tileAt(cover)))
  },
}
