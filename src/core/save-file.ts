import { h } from './element'
import { toast } from './messages'

interface SaveDialog {
  showSaveFilePicker?(options: {
    suggestedName: string
    types: { description: string; accept: Record<string, string[]> }[]
  }): Promise<FileSystemFileHandle>
}

/** How long a download's address stays, in milliseconds. */
const DOWNLOAD_TIME = 8000

/** Hands a file to the platform, which puts it where downloads go. Says nothing. */
export function download(content: Blob, fileName: string) {
  const address = URL.createObjectURL(content)
  h('a', { href: address, download: fileName }).click()
  setTimeout(() => URL.revokeObjectURL(address), DOWNLOAD_TIME)
}

/**
 * Lets the user save a file: in a place of their choice, else as a download. False when they
 * changed their mind.
 */
export async function saveBlob(
  content: Blob,
  fileName: string,
  description: string,
  extension: string,
  mediaType: string,
): Promise<boolean> {
  const types = [{ description, accept: { [mediaType]: [`.${extension}`] } }]
  try {
    const file = await (window as SaveDialog).showSaveFilePicker?.({
      suggestedName: fileName,
      types,
    })
    if (file) {
      const stream = await file.createWritable()
      await stream.write(content)
      await stream.close()
      toast(`已保存到：${file.name}`)
      return true
    }
  } catch (error) {
    if (error instanceof DOMException && error.name === 'AbortError') return false
    console.warn('The save dialog failed', error)
  }
  download(content, fileName)
  toast(`已开始下载：${fileName}`)
  return true
}
