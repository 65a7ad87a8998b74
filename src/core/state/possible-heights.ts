/** Programs write these where nothing was measured. */
const MARKS = [-32768, -32767, -10000, -9999, 9999, 32767]
/** The smallest of them, plus or minus. */
export const LEAST_MARK = 9999
/** Others write the largest numbers that there are. */
const NO_HEIGHT = 1e38

/** Whether a height is one that usually says that there is none. Deep sea and feet have such, too. */
export const isMark = (height: number) =>
  (height >= LEAST_MARK || height <= -LEAST_MARK) &&
  (MARKS.includes(height) || Math.abs(height) > NO_HEIGHT)

/** Metres. No ground is higher or lower, and none on land lies so far below the sea. */
export const HIGHEST = 8900
export const DEEPEST = -11000
export const LOWEST_LAND = -500
