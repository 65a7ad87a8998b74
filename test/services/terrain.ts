/*
 * Answers requests for elevation tiles with pictures.
 */
import { picture, refusal, type Service } from './answer'
import { terrainTile } from './pictures'

export const terrain: Service = async ({ url }) => {
  const address = /^\/elevation-tiles-prod\/terrarium\/(\d+)\/(\d+)\/(\d+)\.png$/.exec(url.pathname)
  if (!address) return undefined
  const [z, x, y] = address.slice(1).map(Number)
  // At zoom 2, columns and rows run from 0 to 3; 4 gets a 404.
  return x < 2 ** z && y < 2 ** z ? picture(await terrainTile(z, x, y)) : refusal(404)
}
