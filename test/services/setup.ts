import type { TestProject } from 'vitest/node'
import { startServices } from './server'

declare module 'vitest' {
  interface ProvidedContext {
    /** Where the local services listen; `inject('services')` in a test. */
    services: { http: string; https: string; certificate: string }
  }
}

/** Runs the local services for one test run. */
export default async function setup(project: TestProject) {
  const { close, ...addresses } = await startServices()
  project.provide('services', addresses)
  return close
}
