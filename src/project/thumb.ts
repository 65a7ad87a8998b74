import { pagePicture } from '../lesson/page-picture'
import { slideOf } from '../lesson/state'

/** Picture of the project for the library, as a data address: the page or map that is shown. */
export async function projThumb(): Promise<string | null> {
  const { thumb } = slideOf() ?? {}
  if (thumb) return thumb
  try {
    return (await pagePicture(320)).toDataURL('image/jpeg', 0.72)
  } catch (error) {
    console.error('The project has no picture', error)
    return null
  }
}
