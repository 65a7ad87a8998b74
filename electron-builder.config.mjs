// Packages the program for Windows, installed and portable: `npm run package`, on a computer with
// the internet. TOLVANE_EDITION=student makes the student edition.
import { readFileSync } from 'node:fs'

/** The home page states the version of the program. */
const [, version] = /id="homeVer">v([\d.]+)/.exec(readFileSync('src/workbench/home.html', 'utf8'))
const isStudent = process.env.TOLVANE_EDITION === 'student'
const name = isStudent ? 'Tolvane-学生版' : 'Tolvane'

export default {
  appId: isStudent ? 'cn.tolvane.student' : 'cn.tolvane.teacher',
  productName: name,
  // The host finds its folder of user data by this name.
  extraMetadata: { productName: name, version },
  directories: { output: 'release', buildResources: 'src/app/build' },
  files: [
    'package.json',
    'dist/{host.cjs,bridge.cjs,mobile.html,self-test.js,icon.ico}',
    { from: isStudent ? 'dist/student.html' : 'dist/app.html', to: 'dist/app.html' },
  ],
  electronLanguages: ['zh-CN', 'en-US'],
  win: {
    icon: 'src/app/build/icon.ico',
    target: [
      { target: 'nsis', arch: 'x64' },
      { target: 'portable', arch: 'x64' },
    ],
  },
  // The program itself connects project files with the copy that was last started.
  nsis: {
    oneClick: false,
    allowToChangeInstallationDirectory: true,
    language: '2052',
    artifactName: `${name}-安装-${version}.exe`,
  },
  portable: { artifactName: `${name}-便携-${version}.exe` },
}
