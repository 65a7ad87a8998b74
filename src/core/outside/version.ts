import { $ } from '../markup/element'

/** The version of this document, which the footer of the home page states. */
export function localVersion(): string {
  return /v(\d+(?:\.\d+)+)/.exec($('homeVer')?.textContent ?? '')?.[1] ?? '0.0.0'
}
