/**
 * npm run services [port]: a classroom on one computer, until it is stopped. It builds the document
 * and serves both editions beside a made-up school server, with a stand-in for all outside services.
 * What a test can disturb is told in `test/services/setting.ts`.
 */
import { ensurePackages, load } from './setup.mjs'

ensurePackages()
const { buildDocument } = await import('./build.mjs')
const { startServices } = await load('test/services/server.ts')
const { settingFor } = await load('test/services/setting.ts')
const { SERVICES_KEY } = await load('src/core/outside/services.ts')
const { firstClass, firstPeople, PASSWORD } = await load('test/services/school/people.ts')

const { http, https } = await startServices(Number(process.argv[2] ?? 4810)).catch((error) => {
  console.error(`The services did not start: ${error.message}. Another port may be free.`)
  process.exit(1)
})
console.log('正在构建…')
await buildDocument()

const { port } = new URL(http)
const [{ email }] = firstPeople()
const [{ code, pin }] = firstClass().classes
console.log(`
一台电脑上的课堂，只供试用：人和数据都是编的，停止后不保留。

  老师  http://localhost:${port}/school/
        ${email}，密码 ${PASSWORD}
  学生  http://li.localhost:${port}/school/student.html
        班级号 ${code}，PIN ${pin}，姓名随意；把 li 换成别的名字，就是另一个学生

其他地方打开的 Tolvane（也可用 ${https}）在控制台运行这一行，就改用这里的地图：

  localStorage.setItem('${SERVICES_KEY}', '${JSON.stringify(settingFor(http))}')
`)
