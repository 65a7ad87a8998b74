import { localVersion } from '../../core/outside/version'

/** The file that the document comes from, without its folders: they tell the user's name. */
const documentName = () => location.pathname.split('/').pop() || 'file'

const FOLDERS = [
  // Addresses, with what a server was asked.
  [/\b[a-z][a-z+.-]*:\/\/[^\s()'"]*\//gi, ''],
  [/\?[^\s():'"]*/g, ''],
  [/\b[a-z]:[\\/](?:[^\\/\n:*?"<>|]+[\\/])*/gi, ''],
  [/(^|[\s('"“「])\/(?:[^/\n()'":]+\/)+/gm, '$1'],
] as const

/** The browser as it names itself. */
const browserName = () => navigator.userAgent.slice(0, 180)

/** What the server learns of the program with every report. */
export const aboutProgram = () => ({ page: documentName(), ver: localVersion(), ua: browserName() })

/** Leaves of each path only the name of its file. */
export function withoutFolders(text: string): string {
  return FOLDERS.reduce((rest, [folders, by]) => rest.replace(folders, by), text)
}

/** What is no fault of the program: networks, things that the user stopped, remarks of the browser. */
const NOISE =
  /ResizeObserver|AbortError|Aborted|NotAllowedError|The play\(\) request|Failed to fetch|NetworkError|Load failed|net::ERR|The user aborted a request|getContext|InvalidStateError|Script error\.?$/i

export const isNoise = (message: string) => !message || NOISE.test(message)

const two = (value: number) => String(value).padStart(2, '0')

function timeText(time: Date): string {
  const day = [time.getFullYear(), two(time.getMonth() + 1), two(time.getDate())].join('-')
  return `${day} ${two(time.getHours())}:${two(time.getMinutes())}`
}

export interface Failure {
  /** Where it came from, in words. */
  where: string
  message: string
  time: Date
}

/** All that a report says, as the user sees it before it is sent. */
export function reportText({ where, message, time }: Failure): string {
  return [
    `【自动上报】${where}出错`,
    `时间：${timeText(time)}`,
    `版本：v${localVersion()}`,
    `页面：${documentName()}`,
    `浏览器：${browserName()}`,
    '错误信息：',
    message,
  ].join('\n')
}
