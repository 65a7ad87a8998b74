import { spawn } from 'node:child_process'
import { selfExePath } from './launch'
import { isSelfTest, probe } from './modes'

const CLASSES = 'HKCU\\Software\\Classes'

/** The registry values that let a double click on a project file start this program. */
function associationValues(exe: string): [key: string, value: string][] {
  const open = `"${exe}" "%1"`
  return [
    [`${CLASSES}\\.tolvane`, 'Tolvane.Project'],
    [`${CLASSES}\\Tolvane.Project`, 'Tolvane 工程文件'],
    [`${CLASSES}\\Tolvane.Project\\DefaultIcon`, `"${exe}",0`],
    [`${CLASSES}\\Tolvane.Project\\shell\\open\\command`, open],
    // The type that Windows made if the user once chose a program for such a file.
    [`${CLASSES}\\tolvane_auto_file\\shell\\open\\command`, open],
  ]
}

/** Points project files at the program file last started, for this user only. */
export function ensureProjAssoc() {
  if (process.platform !== 'win32' || isSelfTest || probe) return
  const exe = selfExePath()
  if (!/\.exe$/i.test(exe)) return
  for (const [key, value] of associationValues(exe)) {
    spawn('reg.exe', ['add', key, '/ve', '/d', value, '/f'], {
      windowsHide: true,
      stdio: 'ignore',
    }).on('error', () => {})
  }
}
