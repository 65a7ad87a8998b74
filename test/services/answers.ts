/*
 * Offers a request to the services one after another and returns the first answer given. A service
 * that returns undefined passes it on.
 */
import { type Answer, type Question, refusal, type Service } from './answer'
import { atlasPage } from './atlas-page'
import { boundaries } from './boundaries'
import { chat } from './chat'
import { chongqing } from './chongqing'
import { features } from './features'
import { mapTiles } from './map-tiles'
import { modelPages } from './model-pages'
import { places } from './places'
import { pages } from './school/pages'
import { school } from './school/school'
import { terrain } from './terrain'

/**
 * Where two services would take the same request, the earlier one wins.
 */
const SERVICES: Service[] = [
  pages,
  school,
  modelPages,
  terrain,
  chongqing,
  boundaries,
  mapTiles,
  features,
  places,
  chat,
  atlasPage,
]

/** What the services of the world would say. */
export async function answer(question: Question): Promise<Answer> {
  for (const service of SERVICES) {
    const said = await service(question)
    if (said) return said
  }
  // Reached only when no service took the request.
  return refusal(404, 'No such service')
}
