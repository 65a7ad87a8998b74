import { topLayer } from '../../core/windows/dialogs'
import { type Busy, hideLoading, showLoading, updateLoading } from '../../core/work/busy'
import { projId } from '../workspace/current'
import { GivenUp, type Waiting } from '../workspace/restore'
import { mayReplace, workIsThere } from './new-project'

/*
 * Whoever opens a project does it through `open`: the window is covered from the choice until the lesson is
 * there and stored, and what is edited after a question brings it again. Whatever comes from outside passes
 * `readProject`; `readWorkspace` then computes all of it before `showWorkspace` puts it in place.
 */

/** The project that was chosen last. Whatever is still on its way then gives way to it. */
let newest: Opening | undefined

/**
 * A project on its way to the screen. It covers the window from the choice on, but while the user is asked:
 * what would be made meanwhile would be lost.
 */
export class Opening implements Waiting {
  readonly #name: string
  /** Its name in the library, if it comes from there. */
  readonly #id?: string
  isGivenUp = false
  #isThere = false
  #cover: Busy

  constructor(name: string, id?: string) {
    this.#name = name
    this.#id = id
    newest?.giveUp()
    newest = this
    this.#cover = this.#show()
  }

  #show = () => showLoading(`正在打开「${this.#name}」…`, this.giveUp)

  giveUp = () => {
    this.isGivenUp = true
    if (this.#isThere) this.end()
  }

  /** Fails when the user waits no more, or for something else. */
  goOn() {
    if (this.isGivenUp) throw new GivenUp()
  }

  /** Says how far it is. */
  tell(progress: string) {
    if (!this.isGivenUp) updateLoading(this.#cover, `正在打开「${this.#name}」… ${progress}`)
  }

  /** Asks the user. Without an answer nothing is opened. */
  async ask<T>(question: () => Promise<T>): Promise<NonNullable<T>> {
    this.goOn()
    hideLoading(this.#cover)
    const answer = await question().finally(() => {
      this.#cover = this.#show()
    })
    if (!answer) this.giveUp()
    this.goOn()
    return answer!
  }

  /** Asks whether it may take the place of the work, which may be the same project. */
  makeRoom = async (isSame = !!projId && this.#id === projId) =>
    void (await this.ask(() => mayReplace(this.#name, isSame)))

  /**
   * The project is on the screen, and is being stored: from then on an edit is safe within seconds. Whoever
   * gives up waiting for that has the project all the same.
   */
  beThere() {
    this.#isThere = true
    this.tellStored('0%')
  }

  tellStored = (percent: string) => this.tell(`存入本机 ${percent}`)

  /** Ends the reading when the user waits no more. */
  tellRead = (percent: string) => {
    this.goOn()
    this.tell(`已读 ${percent}`)
  }

  end() {
    hideLoading(this.#cover)
  }
}

/**
 * Brings a project to the screen, in steps that the user can give up. False when nothing came of it. `id`
 * names one of the library.
 */
export async function open(
  name: string,
  steps: (opening: Opening) => Promise<boolean>,
  id?: string,
): Promise<boolean> {
  // A save that asks for a name must get its answer.
  if (topLayer() !== document.body) await workIsThere()
  const opening = new Opening(name, id)
  try {
    await workIsThere()
    opening.goOn()
    return await steps(opening)
  } catch (error) {
    if (error instanceof GivenUp) return false
    throw error
  } finally {
    opening.end()
  }
}
