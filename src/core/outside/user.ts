/** Who is signed in, as the server tells it. Fields that aren't listed here stay in the record. */
export interface User {
  id: number
  /** Pupils have none. */
  email?: string
  nickname?: string
  /** `admin`, `teacher`, `student`, or one that came later. */
  role: string
  /** `active` or `frozen`. */
  status?: string
  school?: string
  /** Above 0 while a WeChat account is bound. */
  wechat_at?: number
  wechat_nick?: string
}

const ROLES: Record<string, string> = { admin: '管理员', student: '学生', teacher: '教师' }

export const roleName = ({ role }: User) => ROLES[role] ?? '普通用户'
export const displayName = (user?: User) =>
  user ? user.nickname || user.email || '已登录' : '未登录'
export const isPupil = (user?: User) => user?.role === 'student'
export const isAdmin = (user?: User) => user?.role === 'admin' && user.status === 'active'
