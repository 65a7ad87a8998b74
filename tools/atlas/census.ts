import { readFileSync } from 'node:fs'

/** People in each province and, in 万人, in its parts. */
type Census = Record<string, { people: number; parts: Record<string, number> }>

/** The sum of the 31 provinces that the census counted itself. */
const COUNTED = 1_409_778_724
const COUNTED_ELSEWHERE = ['台湾省', '香港特别行政区', '澳门特别行政区']

/** Reads the table and checks that its parts and its provinces add up. */
export function readCensus(file: string): Census {
  const census: Census = JSON.parse(readFileSync(file, 'utf8'))
  let sum = 0
  for (const [name, { people, parts }] of Object.entries(census)) {
    if (!COUNTED_ELSEWHERE.includes(name)) sum += people
    const values = Object.values(parts)
    const missing = people / 1e4 - values.reduce((a, b) => a + b, 0)
    const rounding = 0.05 * values.length + 0.05
    if (values.length && Math.abs(missing) > rounding) throw new Error(`${name}: ${missing} 万`)
  }
  if (sum !== COUNTED) throw new Error(`The provinces add up to ${sum}, not ${COUNTED}`)
  return census
}
