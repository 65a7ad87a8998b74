import { setMapTitleUser } from '../../cartography/around/settings'
import { addSymbols } from '../../cartography/symbols/symbol-library'
import { S } from '../../core/state/state'
import { openDeck } from '../../lesson/deck/pages'
import { LESSON } from '../../lesson/records/state'
import { fitMapFrame } from '../../mapview/hand/fits'
import { reset3dCam } from '../../terrain3d/camera'
import { updatePageTags } from '../../workbench/canvas-pages'
import { viewFromFile } from '../records/file-cells'
import { putPanelTexts } from '../records/panel-texts'
import { plainCopy } from '../records/plain-copy'
import type { Snapshot } from '../records/records'
import type { Workspace } from './read-workspace'

const CANVAS_PAGES = 4

/** The layer that was current on a canvas page, else its topmost. */
function pageLayer({ snapshot, env }: Workspace, page: number): number | null {
  const saved = snapshot.pageCur?.[page]
  const at = snapshot.layers.findIndex(({ id }) => id !== undefined && id === saved)
  const onPage = env.layers.filter((layer) => layer.page === page)
  const layer = onPage.find((other) => other === env.layers[at]) ?? onPage.at(-1)
  return layer?.id ?? null
}

function putCanvasPages(workspace: Workspace) {
  const { pages = [], views = [], curPage = 0 } = workspace.snapshot
  const numbers = Array.from({ length: CANVAS_PAGES }, (_, page) => page)
  S.pages = pages.slice(0, CANVAS_PAGES).map(({ name }) => ({ name: name || '页面' }))
  if (!S.pages.length) S.pages = [{ name: '页面 1' }]
  S.curPage = Math.max(0, Math.min(curPage, S.pages.length - 1))
  S.pageCur = numbers.map((page) => pageLayer(workspace, page))
  S.views = numbers.map((page) => Object.assign({ x: 0, y: 0, k: 1 }, views[page]))
}

function putCamera(saved: Snapshot['cam3d']) {
  if (saved?.v === 2) S.cam3d = { ...saved, v: 2 }
  else reset3dCam(true)
}

/** The footer and what helps to lay out pages, as the project has them. */
export function putLessonFlags(lesson?: Snapshot['lesson']) {
  const { ruler, guides, grid } = lesson?.viewFlags ?? {}
  LESSON.footerCfg = plainCopy(lesson?.footer) ?? undefined
  LESSON.showRuler = !!ruler
  LESSON.showGuides = !!guides
  LESSON.showGrid = !!grid
}

/**
 * Puts a project in place of the workspace, in one go. What it lacks starts as the program does, so
 * that nothing of the project before remains.
 */
export function showWorkspace(workspace: Workspace) {
  const { snapshot, slides, cur, env } = workspace
  putCanvasPages(workspace)
  putPanelTexts(snapshot.ui)
  putCamera(snapshot.cam3d)
  S.mapFx = plainCopy(snapshot.mapFx) ?? undefined
  putLessonFlags(snapshot.lesson)
  addSymbols(snapshot.symbols ?? [])
  if (!slides.length) S.view = viewFromFile(env, S.view)
  // A view of an old project was made for a frame of another width, and some projects have none.
  const isUnfitted = !slides.length && !S.view.w
  openDeck(slides, cur, env)
  // Old projects have one title: that of the map shown.
  if (!snapshot.mapFx?.titles) setMapTitleUser(String(snapshot.ui?.mapTitle ?? ''))
  if (isUnfitted) fitMapFrame()
  updatePageTags()
}
