/** Compares dotted numbers part by part; a missing part counts as 0. Above 0: `a` is newer. */
export function compareVersions(a: string, b: string): number {
  const [x, y] = [a, b].map((version) => version.split('.').map((part) => Number(part) || 0))
  for (let i = 0; i < Math.max(x.length, y.length); i++) {
    const difference = (x[i] ?? 0) - (y[i] ?? 0)
    if (difference) return difference
  }
  return 0
}

const REASONS: Record<string, string> = {
  'no-base': '还没连上服务器，登录一次再试',
  'hot-off': '本机把「界面自动更新」关掉了（帮助 → 界面自动更新）',
  'no-version': '服务器上没找到主程序文件，可能还没升级服务端',
  'must-update': '服务器有新版本，但这次没下载下来（网络不稳），稍后再试',
  'bad-digest': '服务器给出的新版文件不完整，稍后再试',
  'put-aside': '服务器上的新版在这台电脑上启动不了，先用现在的版本，修好后会自动换上',
  skip: '刚刚已经查过一次了，稍等两秒再点',
}

/** Why the host didn't update, in words for the user. */
export function hotWhy(code = ''): string {
  if (/HTTP\s*404/i.test(code)) return '服务器还没有更新接口（服务端可能没升级），先更新服务器'
  if (/HTTP\s*5\d\d/i.test(code)) return '服务器暂时出错，稍后再试'
  if (/timeout|超时/i.test(code)) return '网络超时，稍后再试'
  return REASONS[code] ?? (code || '未知原因')
}
