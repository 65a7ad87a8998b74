import { type TraceJob, trace } from './trace'

/** One question to the worker. The heights in it are the worker's own. */
export interface TraceRequest extends TraceJob {
  id: number
}

/** Its answer: the trace, or the words of a failure. */
export interface TraceReply {
  id: number
  segments?: Float32Array[]
  data?: Float32Array
  error?: string
}

const scope = self as unknown as {
  onmessage: (event: MessageEvent<TraceRequest>) => void
  postMessage(reply: TraceReply, transfer?: Transferable[]): void
}

scope.onmessage = ({ data: request }) => {
  try {
    const { segments, data } = trace(request)
    const buffers = new Set([data, ...segments].map((list) => list.buffer as ArrayBuffer))
    scope.postMessage({ id: request.id, segments, data }, [...buffers])
  } catch (error) {
    scope.postMessage({ id: request.id, error: String(error) })
  }
}
