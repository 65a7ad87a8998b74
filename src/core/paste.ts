import { isField } from './input'

/** Takes what is pasted outside of text fields. Answers true when it took it. */
export type PasteLayer = (data: DataTransfer) => boolean

/** Who is asked about a paste, in order. `start.ts` fills it. */
export const pasteLayers: PasteLayer[] = []

export function startPaste() {
  window.addEventListener('paste', (event) => {
    const { clipboardData, target } = event
    if (!clipboardData || isField(target)) return
    if (pasteLayers.some((layer) => layer(clipboardData))) event.preventDefault()
  })
}
