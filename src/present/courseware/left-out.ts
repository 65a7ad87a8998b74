import { shortName } from '../../objects/media/card'

/** More names than this don't fit a line. */
const MOST_NAMED = 3
const LONGEST_NAME = 24

/** Names what a copy of the lesson lacks, a few of it at most. */
export function nameSome(lacking: { name?: string }[]): string {
  const named = lacking.slice(0, MOST_NAMED).map(({ name = '' }) => shortName(name, LONGEST_NAME))
  const more = lacking.length > MOST_NAMED ? `等 ${lacking.length} 项` : ''
  return `「${named.join('」「')}」${more}`
}
