/**
 * The facts that are announced, each with what comes along. What comes along from a higher room is
 * declared there: `declare module '…/joints/announce' { interface Facts { terrain: [layer: Layer] } }`.
 */
export interface Facts {
  /** The selected page objects or map objects changed. */
  selection: []
  /** Another lesson page became current, or the one that is has its map now, or no longer. */
  page: []
  /** Preparation, teaching or neither began. */
  mode: []
  /** What a step of the teacher does changed: animations were edited, or something appeared. */
  steps: []
  /** A tool of the class was switched: pen, pointer, black screen, what is hidden, auto play. */
  'class tool': []
  /** The stage shows another view: 2D, 3D, map or atlas. */
  view: []
  /** Another tool is active, or a tool window opened, moved or closed. */
  tool: []
  /** A floating window opened, closed or found another place, or a column was folded or unfolded. */
  windows: []
  /** A bar over the page that nothing may lie on appeared, went or moved. */
  bars: []
  /** Layers came, went, moved, were renamed, shown or hidden, or another became current. */
  layers: []
  /** The steps that can be undone and redone are others. */
  history: []
  /** Something changed that projects hold: an edit is made, goes on, or was undone or redone. */
  edit: []
  /** Another workspace is open. */
  opened: []
  /** The workspace of a pupil gave way to one of somebody else. */
  'pupil gone': []
  /** Classes or parcels of land use changed, or another class is being drawn. */
  'land use': []
  /** The user wants to see what can be seen from a point. */
  viewshed: []
  /** Administrative borders were loaded, shown, hidden or removed. */
  borders: []
  /** Basemap style or switches changed. */
  basemap: []
  /** The page frame has a new size. */
  'frame size': []
  /** Somebody signed in or out. When a sign-in ended by itself, `why` tells it to the user. */
  user: [why?: string]
  /** What is known of classes, their lessons and works changed. */
  classes: []
  /** A model of the user's own came, or went off their list. */
  'own models': []
  /** The tutor has other settings, or its connection to the model changed. */
  tutor: []
  /** The workspace was written, or changed since it was. */
  saved: []
}

type Listener<F extends keyof Facts> = (...detail: Facts[F]) => void

const listeners = new Map<keyof Facts, Set<Listener<never>>>()

/** Runs `listener` whenever the fact is announced. Returns the call that ends it. */
export function on<F extends keyof Facts>(fact: F, listener: Listener<F>): () => void {
  const heard = listeners.get(fact) ?? new Set()
  listeners.set(fact, heard)
  heard.add(listener as Listener<never>)
  return () => heard.delete(listener as Listener<never>)
}

/** What is told when the stage shows its own page again. */
let waiting: (() => void)[] | undefined

/** Runs `act`; who cares hears afterwards what it announces. */
export function announceAfter(act: () => void) {
  const [outer, own] = [waiting, [] as (() => void)[]]
  waiting = own
  try {
    act()
  } finally {
    waiting = outer
    if (outer) outer.push(...own)
    else for (const tell of own) tell()
  }
}

/** Tells everyone who cares. A listener that fails is logged and the others still hear it. */
export function announce<F extends keyof Facts>(fact: F, ...detail: Facts[F]) {
  if (waiting) return void waiting.push(() => announce(fact, ...detail))
  for (const listener of [...(listeners.get(fact) ?? [])]) {
    try {
      ;(listener as unknown as Listener<F>)(...detail)
    } catch (error) {
      console.error(`Listener of "${fact}" failed`, error)
    }
  }
}
