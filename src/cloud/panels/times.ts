/** The server tells local times with their offset: they are shown as they stand. */
function partsOf(time: unknown): string[] {
  return /^(\d{4}-)(\d\d-\d\d)(?:T(\d\d:\d\d))?/.exec(String(time ?? ''))?.slice(1) ?? ['', '', '']
}

/** Month, day and time: "03-05 08:09". */
export function shortTime(time: unknown): string {
  const [, day, clock = ''] = partsOf(time)
  return `${day} ${clock}`.trim()
}

/** "08:09" */
export const clockOf = (time: unknown) => partsOf(time)[2] ?? ''

/** "2027-03-05" */
export function dayOf(time: unknown): string {
  const [year, day] = partsOf(time)
  return year + day
}

/** "2027-03-05 08:09" */
export const fullTime = (time: unknown) => partsOf(time)[0] + shortTime(time)
