// Packages the program for Windows, installed and portable: `npm run package`, on a computer with
// the internet. TOLVANE_EDITION=student makes the student edition.
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { openArchive } from './tools/archive.mjs'

/** The home page states the version of the program. */
const [, version] = /id="homeVer">v([\d.]+)/.exec(readFileSync('src/workbench/home.html', 'utf8'))
const isStudent = process.env.TOLVANE_EDITION === 'student'
const name = isStudent ? 'Tolvane-学生版' : 'Tolvane'

/** What the host loads, beside the document. */
const HOST = ['host.cjs', 'bridge.cjs', 'mobile.html', 'self-test.js', 'icon.ico']

/** The packager says nothing of files that it doesn't find. */
function checkArchive({ appOutDir }) {
  const read = openArchive(join(appOutDir, 'resources', 'app.asar'))
  const missing = [...HOST, 'app.html'].filter((file) => !read(`dist/${file}`)?.length)
  if (missing.length) throw new Error(`The package lacks ${missing.join(', ')}`)
}

export default {
  appId: isStudent ? 'cn.tolvane.student' : 'cn.tolvane.teacher',
  productName: name,
  extraMetadata: {
    // The host finds its folder of user data by this name.
    productName: name,
    // The installer's folder, for a product name that isn't plain letters. Each edition has its own.
    name: isStudent ? 'tolvane-student' : 'tolvane',
    version,
  },
  directories: { output: 'release', buildResources: 'src/app/build' },
  files: [
    'package.json',
    ...HOST.map((file) => `dist/${file}`),
    // Only folders can be taken from: the document is called the same in both.
    { from: isStudent ? 'dist/student' : 'dist', to: 'dist', filter: ['app.html'] },
  ],
  afterPack: checkArchive,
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
