/** Gets the version of an operation below it and returns the new one. */
export type OperationLayer<A extends unknown[], R> = (below: (...args: A) => R) => (...args: A) => R

interface Operation<A extends unknown[], R> {
  (...args: A): R
  /** Puts layers on the operation, innermost first. Only `start.ts` calls this. */
  extend(...layers: OperationLayer<A, R>[]): void
}

/**
 * An ordinary function that higher folders can put layers on. Every call passes through all
 * layers, also calls inside the module that owns it, so callers simply import it.
 */
export function operation<A extends unknown[], R>(base: (...args: A) => R): Operation<A, R> {
  let top = base
  const call = (...args: A) => top(...args)
  return Object.assign(call, {
    extend(...layers: OperationLayer<A, R>[]) {
      for (const layer of layers) top = layer(top)
    },
  })
}
