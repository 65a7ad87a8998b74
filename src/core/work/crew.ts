interface Task<Q, A> {
  question: Q
  transfer: Transferable[]
  resolve(answer: A): void
  reject(reason: Error): void
}

/** What comes back for a question: its answer, or the words of a failure. */
type Reply<A> = { answer: A } | { error: string }

/**
 * Workers that all do the same, `most` of them at a time. Each answers one question after another, and is
 * made when there is one for it. Where there can be no workers, every question fails: whoever asks does the
 * work itself then.
 */
export class Crew<Q, A> {
  private readonly make: () => Worker
  private readonly most: number
  private readonly workers: Worker[] = []
  private readonly idle: Worker[] = []
  private tasks: Task<Q, A>[] = []
  private readonly busy = new Map<Worker, Task<Q, A>>()
  private isGivenUp = false

  constructor(make: () => Worker, most = 1) {
    this.make = make
    this.most = most
  }

  ask(question: Q, transfer: Transferable[] = []): Promise<A> {
    return new Promise((resolve, reject) => {
      this.tasks.push({ question, transfer, resolve, reject })
      this.goOn()
    })
  }

  /** Ends the workers, and what they are asked fails. */
  dismiss() {
    this.isGivenUp = true
    for (const worker of this.workers) worker.terminate()
    for (const { reject } of [...this.busy.values(), ...this.tasks]) reject(new Error('no worker'))
    this.busy.clear()
    this.tasks = []
  }

  private goOn() {
    if (this.isGivenUp) return this.dismiss()
    const worker = this.tasks.length ? (this.idle.pop() ?? this.hire()) : undefined
    const task = worker && this.tasks.shift()
    if (!task) return
    this.busy.set(worker, task)
    worker.postMessage(task.question, task.transfer)
  }

  private hire(): Worker | undefined {
    if (this.workers.length === this.most) return undefined
    try {
      const worker = this.make()
      worker.onmessage = ({ data }: MessageEvent<Reply<A>>) => this.take(worker, data)
      worker.onerror = () => this.dismiss()
      this.workers.push(worker)
      return worker
    } catch {
      this.dismiss()
      return undefined
    }
  }

  private take(worker: Worker, reply: Reply<A>) {
    const task = this.busy.get(worker)
    this.busy.delete(worker)
    this.idle.push(worker)
    if ('answer' in reply) task?.resolve(reply.answer)
    else task?.reject(new Error(reply.error))
    this.goOn()
  }
}

const scope = self as unknown as {
  onmessage: (event: MessageEvent) => void
  postMessage(reply: unknown, transfer?: Transferable[]): void
}

/** Makes the worker that runs this one of a crew. `buffersOf` names what of an answer is handed over, not copied. */
export function answerCrew<Q, A>(
  answer: (question: Q) => A | Promise<A>,
  buffersOf: (answer: A) => ArrayBufferLike[],
) {
  scope.onmessage = async ({ data: question }) => {
    try {
      const reply = await answer(question)
      scope.postMessage({ answer: reply }, [...new Set(buffersOf(reply))] as ArrayBuffer[])
    } catch (error) {
      scope.postMessage({ error: String(error) })
    }
  }
}
