/** Gets the version of an operation below it and returns the new one. */
export type Wrapper<A extends unknown[], R> = (below: (...args: A) => R) => (...args: A) => R

interface Operation<A extends unknown[], R> {
  (...args: A): R
  /** Puts wrappers around the operation, innermost first. Only `start.ts` calls this. */
  extend(...wrappers: Wrapper<A, R>[]): void
}

/**
 * An ordinary function that higher folders can put wrappers around. Every call passes through all
 * of them, also calls inside the module that owns it, so callers simply import it.
 */
export function operation<A extends unknown[], R>(base: (...args: A) => R): Operation<A, R> {
  let top = base
  const call = (...args: A) => top(...args)
  return Object.assign(call, {
    extend(...wrappers: Wrapper<A, R>[]) {
      for (const wrapper of wrappers) top = wrapper(top)
    },
  })
}
