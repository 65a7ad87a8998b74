/** A class as the server tells it. Pupils get neither codes nor figures. */
export interface SchoolClass {
  id: number
  name: string
  grade?: string
  subject?: string
  /** `active`; pupils can't enter an `archived` one. */
  status: string
  /** What pupils sign in with, besides their name. */
  code?: string
  pin?: string
  /** Pupils in the class. */
  count?: number
  teacher_name?: string
  /** Pupils see each other's approved works. */
  allow_peer_view?: boolean
  /** Works wait for the teacher's review. */
  need_review?: boolean
  stat?: Figures
  /** Missing while there is no list of names to compare with. */
  roster_stat?: RosterCheck
}

export interface Figures {
  students?: number
  lessons?: number
  works?: number
  /** Works that wait for the teacher's review. */
  pending?: number
  /** Works with a star. */
  picked?: number
  /** Title of the lesson that goes on. */
  open?: string
  /** Pupils who were removed. */
  left?: number
  last?: string
}

export interface RosterCheck {
  total: number
  joined: number
  missing?: string[]
  extra?: string[]
}

export interface Member {
  id: number
  name: string
  stud_no?: string
  joined_at?: string
  /** `left` once the teacher has removed the pupil. */
  status: string
}

export interface Lesson {
  id: number
  title: string
  objectives?: string
  task?: string
  /** `open` while it goes on. */
  status: string
  allow_upload?: boolean
  works?: number
  pending?: number
  picked?: number
  opened_at?: string
  created_at?: string
  /** The workflow that the pupils' workbenches are trimmed to. */
  wf_preset?: string
  /** File name of the project that pupils begin with. */
  project_file?: string
}

/** What a pupil has handed in. */
export interface Work {
  id: number
  title: string
  owner_name?: string
  review?: 'pending' | 'approved' | 'rejected' | ''
  /** The teacher wants to show it. */
  picked?: boolean
  /** 0 to 100. Score and comment are missing in the works of others. */
  score?: number | null
  comment?: string
  has_file?: boolean
  created_at?: string
}

export const isPresent = ({ status }: Member) => status !== 'left'
export const isActive = ({ status }: SchoolClass) => status === 'active'
export const isOpen = ({ status }: Lesson) => status === 'open'
