import { firstClass, firstContents, firstNotes, firstPeople } from './people'

/** Somebody with an account. What isn't sent to the client stands in `own`. */
export interface Account {
  id: number
  email: string
  nickname: string
  role: 'admin' | 'teacher' | 'student'
  status: 'active' | 'frozen'
  school: string
  wechat_at: number
  wechat_nick: string
  own: { password: string }
}

interface Member {
  /** The pupil's account. */
  id: number
  name: string
  stud_no: string
  joined_at: string
  status: 'active' | 'left'
}

export interface SchoolClass {
  id: number
  name: string
  grade: string
  subject: string
  status: 'active' | 'archived'
  code: string
  pin: string
  teacher: number
  allow_peer_view: boolean
  need_review: boolean
  members: Member[]
  roster?: { name: string; stud_no: string }[]
}

export interface Lesson {
  id: number
  class_id: number
  title: string
  objectives: string
  task: string
  wf_preset: string
  status: 'open' | 'closed'
  allow_upload: boolean
  opened_at: string
  created_at: string
  project?: { name: string; payload: string }
}

/** What teachers share, and with a class what pupils hand in. */
export interface Content {
  id: number
  owner: number
  title: string
  summary: string
  kind: string
  stage: string
  tags: string
  visibility: 'public' | 'unlisted'
  status: 'published' | 'draft' | 'hidden'
  downloads: number
  views: number
  created_at: string
  /** The project, or a place whose terrain stands for it; none when absent. */
  payload?: string | Place
  /** The picture as a data address, or a place on the satellite picture. */
  cover?: string | Place
  class_id?: number
  lesson_id?: number
  review: '' | 'pending' | 'approved' | 'rejected'
  picked: boolean
  score: number | null
  comment: string
}

/** Middle of a piece of land. */
export interface Place {
  lon: number
  lat: number
}

export interface Note {
  id: number
  owner: number
  title: string
  text: string
  kind: 'reply' | 'notice'
  popup: boolean
  read: boolean
  created_at: string
}

export interface Feedback {
  id: number
  owner: number
  text: string
  level: 'high' | 'mid' | 'low'
  status: 'open' | 'done'
  created_at: string
  images: string[]
  reply: string
  reply_at: string
  reason: string
}

/** A code that was sent by mail. */
interface SentCode {
  code: string
  at: number
  /** Wrong tries. */
  tries: number
}

/** A QR code on somebody's screen. */
interface Scan {
  at: number
  isScanned: boolean
}

/** A server of its own for each test, in memory. */
export interface World {
  accounts: Account[]
  /** Who is signed in, by token. */
  tokens: Map<string, Account>
  /** By purpose and address. */
  codes: Map<string, SentCode>
  scans: Map<string, Scan>
  classes: SchoolClass[]
  lessons: Lesson[]
  contents: Content[]
  notes: Note[]
  /** Notices that popped up already. */
  popped: Set<number>
  feedback: Feedback[]
  lastId: number
}

export const newId = (world: World) => ++world.lastId

const worlds = new Map<string, World>()

function newWorld(): World {
  return {
    accounts: firstPeople(),
    tokens: new Map(),
    codes: new Map(),
    scans: new Map(),
    ...firstClass(),
    contents: firstContents(),
    notes: firstNotes(),
    popped: new Set(),
    feedback: [],
    lastId: 1000,
  }
}

/** The world of a test, as it was left. */
export function worldOf(name: string): World {
  const world = worlds.get(name) ?? newWorld()
  worlds.set(name, world)
  return world
}
