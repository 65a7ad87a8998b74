import { type Answer, type Question, refusal, type Service } from './answer'
import { boundaries } from './boundaries'
import { features } from './features'
import { mapTiles } from './map-tiles'
import { places } from './places'
import { pages } from './school/pages'
import { school } from './school/school'
import { terrain } from './terrain'

const SERVICES: Service[] = [pages, school, terrain, boundaries, mapTiles, features, places]

/** What the services of the world would say. */
export async function answer(question: Question): Promise<Answer> {
  for (const service of SERVICES) {
    const said = await service(question)
    if (said) return said
  }
  return refusal(404, 'No such service')
}
