import { readText } from '../../core/basics/read-text'
import { reason, toast } from '../../core/windows/messages'
import { addOwnModel, type OwnModel } from './own-models'

const LARGEST = 20 * 1024 * 1024
const ENDING = /\.html?$/i

/** So far into a page stands the name of its encoding, in bytes. */
const HEAD = 1024

/** The text of a web page: in the encoding that it names, else as Chinese programs save it. */
export function readPage(bytes: Uint8Array): string {
  const head = new TextDecoder('latin1').decode(bytes.subarray(0, HEAD))
  const named = /<meta[^>]+charset\s*=\s*["']?\s*([\w-]+)/i.exec(head)?.[1]
  // Many pages say UTF-8 whatever they were saved in.
  if (!named || /^utf-?8$/i.test(named)) return readText(bytes)
  try {
    return new TextDecoder(named).decode(bytes)
  } catch {
    return readText(bytes)
  }
}

/** Keeps a file as a model of the user's own. Nothing, with a message, when that can't be done. */
export async function takeModelFile(file: File, id?: string): Promise<OwnModel | undefined> {
  if (!ENDING.test(file.name)) {
    toast('只支持 .html / .htm 文件', 2600)
    return undefined
  }
  if (file.size > LARGEST) {
    toast('模型文件不能超过 20MB', 3000)
    return undefined
  }
  const bytes = await file.arrayBuffer().catch(() => undefined)
  if (!bytes) {
    toast('这个文件读不出来', 2600)
    return undefined
  }
  try {
    const html = readPage(new Uint8Array(bytes))
    return await addOwnModel(file.name.replace(ENDING, ''), html, id)
  } catch (error) {
    toast(`保存失败：${reason(error) || '本地模型库不可用'}`, 3600)
    return undefined
  }
}
