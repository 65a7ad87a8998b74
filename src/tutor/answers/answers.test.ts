/*
 * Checks what the built-in tutor replies to typed questions in Chinese: a guide to a control, a
 * lesson in geography, figures of the open map, or a hint to use the online model. Questions go
 * through howtoAnswer or localAnswer, and plainAnswer flattens the pieces of a reply to text that
 * patterns can match. The tests share one workbench and one loaded mountain, whose heights the
 * expected figures depend on. They run in order, so a test that loads other land, renames the
 * layer or starts a class puts that back before it ends.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { load } from '../../../test/ridge'
import { isOnTop, openWorkbench, press } from '../../../test/workbench'
import { runCommand } from '../../core/joints/commands'
import { $ } from '../../core/markup/element'
import { DEM } from '../../core/state/dem'
import { curLayer } from '../../core/state/layers'
import { genTerrain } from '../../terrain/files/sample-terrain'
import { showHome } from '../../workbench/home'
import { quizGen } from '../classroom/quiz-questions'
import { wfApply } from '../workflow/apply'
import { HOWTO_STEPS } from './guides'
import { howtoAnswer, knownHowTos, wayOf } from './howto'
import { localAnswer } from './local-answer'
import { plainAnswer } from './pieces'
import { systemPrompt } from './prompt'

beforeAll(async () => {
  await openWorkbench()
  await load(genTerrain('mountain'))
})

/**
 * Split at white space, so a question must not contain any. Several share words with a topic:
 * 怎么判断等高距 names 等高距, which is also a setting, yet asks how to read a map.
 */
const ABOUT_THE_GROUND = `为什么山脉能挡住水汽？ 怎样利用地形发展农业？ 最高的地方海拔多少米？ 中国的地形有什么特点？
  哪个省的地形最复杂？ 城市用地为什么集中在平原？ 怎样合理用地？ 从山顶能看得见山脚的村庄吗？ 山体遮挡对日照有什么影响？
  怎么判断等高距？ 剖面图说明了什么？ 手机信号为什么在山里不好？ 地球怎样旋转？ 中国哪里海拔最高？ 如何用地形图找到水源？
  县城怎样根据地形选址？ 卫星影像上深绿色的是什么？ 怎样减少水土流失？ 这里适合建水库吗？ 三维图为什么看起来更陡？
  海拔每升高多少米气温下降一度？ 怎么看出哪里坡陡？ 河流的侧面为什么会被侵蚀？ 土地利用和坡度有什么关系？
  怎么计算两点的高差？ 地块为什么是梯田？`

/**
 * Many of these don't use the topic's own name: 误删了怎么找回来 has to lead to 撤销与恢复.
 */
const ABOUT_THE_PROGRAM: [question: string, topic: string][] = [
  ['怎么画剖面图？', '剖面图'],
  ['剖面怎么弄', '剖面图'],
  ['如何导出图片', '导出图片'],
  ['导出图片', '导出图片'],
  ['怎么切换到三维？', '三维'],
  ['怎么看两点之间有没有遮挡', '通视'],
  ['在哪里改等高距？', '等高距'],
  ['怎么查一个点的海拔', '查询高程'],
  ['图例在哪？', '图例'],
  ['怎么适应窗口', '适应窗口'],
  ['通视在哪里', '通视'],
  ['能不能把等高线加粗', '计曲线'],
  ['怎么下载本市的地形', '中国 DEM'],
  ['怎么圈出耕地地块', '用地类型'],
  ['撤销', '撤销与恢复'],
  ['怎么撤回', '撤销与恢复'],
  ['怎么把图保存下来', '导出图片'],
  ['怎么导入自己的地形数据', '导入本地 DEM'],
  ['怎么加载示例地形', '载入示例地形'],
  ['怎么让学生扫码加入班级', '学生加入班级'],
  ['怎么导出课件', '导出课件'],
  ['怎么导出成PDF', '导出 PDF'],
  ['怎么开始上课', '开始授课'],
  ['上课的时候怎么翻到下一页', '授课时翻页'],
  ['怎么结束上课', '退出授课'],
  ['怎么给学生出题', '地形小测验'],
  ['怎么抽学生回答问题', '随机点名'],
  ['怎么随机叫一个学生起来回答', '随机点名'],
  ['我想把这节课存下来，怎么弄', '保存项目'],
  ['等高线太密了，怎么调稀一点', '等高距'],
  ['怎么把地图变成立体的', '三维'],
  ['学生怎么进我的课堂', '学生加入班级'],
  ['能放卫星图吗', '卫星底图'],
  ['误删了怎么找回来', '撤销与恢复'],
]

test('only questions about the program are answered with a way through it', () => {
  const questions = ABOUT_THE_GROUND.trim().split(/\s+/)
  expect(questions.filter((question) => howtoAnswer(question))).toEqual([])
  const found = ABOUT_THE_PROGRAM.map(([question]) => [question, howtoAnswer(question)?.[0]])
  const wanted = ABOUT_THE_PROGRAM.map(([asked, topic]) => [
    asked,
    { bold: `怎么操作「${topic}」` },
  ])
  // Questions stand beside their headings in both lists, so a mismatch shows which wording went to
  // which topic.
  expect(found).toEqual(wanted)
})

test('the built-in answers quote the figures of the map', () => {
  const answers = [
    '我框选的这块是什么地形？',
    '为什么这里的等高线有的密有的疏？',
    '这片地形适合发展什么？',
    '最高点多高、高差多少？',
  ].map((question) => plainAnswer(localAnswer(question)))
  // Four different texts: one general reply can't serve for all the questions.
  expect(new Set(answers).size).toBe(4)
  // As the right column has it.
  const slope = /平均坡度([\d.]+) °/.exec($('terrainStat').textContent!)![1]
  // Either figure will do: the highest point, or the mean slope as the panel shows it at this
  // moment. The slope is read from the page rather than written here, so both places must round it
  // alike.
  const figures = answers.map(
    (text) => text.includes('1,496 m') || text.includes(`平均坡度 ${slope}°`),
  )
  expect(figures).toEqual([true, true, true, true])
  // A name that looks like markup has to reach the prompt character for character, as the check
  // below expects.
  curLayer()!.name = '<img src=x>'
  const prompt = systemPrompt({ brief: true, guide: false })
  expect(prompt).toContain('最高 1,496 m')
  expect(prompt).toContain('当前「<img src=x>」')
  expect(prompt).toContain('· 剖面图：按 F 键')
})

test('each topic is found by its name and words that ask', () => {
  const questions = knownHowTos().flatMap(({ topic }) =>
    [`怎么${topic}`, `${topic}在哪里？`, `${topic}怎么用`].map((question) => [question, topic]),
  )
  // Keeps the question with its topic, so a failure lists all the wordings that went astray at
  // once.
  const missed = questions.filter(([question, topic]) => {
    const answer = howtoAnswer(question)
    return !answer || !plainAnswer(answer).startsWith(`怎么操作「${topic}」`)
  })
  expect(missed).toEqual([])
})

/**
 * All questions of a row, parted by white space, must match its one pattern. A pattern with ^ pins
 * the opening of the reply; one that begins with \n looks for a later line, such as the one about
 * this map. No pattern has the g flag, so test() carries no position over from one question to the
 * next.
 */
const SUBJECTS: [questions: string, start: RegExp][] = [
  [
    `巴西高原有多高 欧洲最高峰是哪座 北京气候怎么样 非洲哪里海拔最高 勃朗峰海拔多少米 刚果盆地是怎么形成的
    西伯利亚适合种什么 湘江往哪里流 印度哪里适合种水稻 泰山有多高 地球上最低的地方在哪里 这里的气温有多高 这里和泰山哪个高
    这条河叫什么名字 富士山有多高 请问莫干山的海拔 巴西高原的地势 河南的地形 婺源县的地形 中山市的地势 这里有多少人口
    密云水库有多深 刘家峡的大坝建在哪里 函谷关的地势 松花江流向哪里 什么是光合作用 二次函数的最高点怎么求 今天最高分是多少 电流的流向怎么判断 怎么插入二维码
    血液往哪里流 蚂蚁爬坡快吗 楼梯的坡度一般多大 秦始皇陵的坡度是多少`,
    /在线大模型.*主页「AI助教」→「AI 配置」/,
  ],
  // What something is, how it came about, how it is told, what it is good for and how to live with it
  ['什么是鞍部 鞍部是什么意思 图上哪里有鞍部', /^鞍部：两个山顶之间的低处/],
  ['山脊和山谷怎么区分 描述山脊和山谷的等高线特征', /^山脊：.*\n山谷：/],
  ['什么叫牛轭湖', /^牛轭湖：弯曲的河道被截断后留下的/],
  ['平原一般海拔多少米 海拔多少算平原', /^平原：海拔较低，多在 200 m 以下/],
  ['三角洲是怎么来的 河口为什么会有三角州', /^三角[洲州]：.*流速变慢，泥沙堆积下来/],
  ['泥石流来了往哪跑', /^泥石流：马上往沟谷两侧的高处跑/],
  ['盆地有什么缺点', /^盆地：.*热气和污染物不易散开/],
  ['图中这里阳坡在哪一侧 山坡朝南还是朝北', /^(阳坡|朝南)：.*在北半球，朝南的山坡是阳坡/],
  // What school books answer, whatever the words
  ['为什么有的等高线粗一些 这条粗线为啥比别的线粗', /^结论：加粗的是计曲线/],
  ['等高线为什么不会相交 两条等高线会不会碰到一起', /^结论：不会相交，因为一个地点只有一个海拔/],
  ['等高线向低处凸出的是什么地形 等高线往低处弯是啥', /^结论：山脊：/],
  ['两座山之间的低地叫什么', /^结论：鞍部：/],
  ['四周高中间低的地形叫什么 数字越往里越小是什么地形', /^结论：盆地/],
  ['陆地地形有哪几种 五种基本地形是什么', /^结论：平原、高原、山地、丘陵和盆地/],
  ['等高线的数值由外向里变大是什么地形 等高线由里往外降低', /^结论：山顶/],
  ['等高线的数值由里向外变大是什么地形 等高线由外往里降低', /^结论：盆地/],
  ['沙丘的迎风坡和背风坡哪边更陡', /^结论：沙丘迎风坡缓、背风坡陡/],
  ['高原为什么气压低', /^结论：海拔越高，空气越稀薄/],
  ['河水什么时候最多', /^结论：靠雨水补给的河流，雨季水最多/],
  ['我国的地势有什么特点', /^结论：西高东低/],
  ['青藏高原有多高 介绍一下青藏高原', /^结论：平均海拔 4,000 米以上/],
  ['长江往哪里流 长江最后流入哪个海', /^结论：长江.*注入东海/],
  ['山区为什么多泥石流 泥石流发生的条件有哪些', /^.*：山区坡陡.*土石松散/],
  ['水电站为什么建在峡谷', /^结论：.*落差大.*大坝短/],
  // Exercises ask for places that the map doesn't name
  ['图中甲处是什么地形部位 图中②处是什么地形部位？它有什么特点？', /^看那里的等高线：山顶（/],
  ['图中乙处是山脊还是山谷', /^看那里的等高线：山脊（.*、山谷（[^、]*$/m],
  ['甲地海拔大约多少 图中A点的海拔是多少米', /^结论：看它在哪条等高线上/],
  ['从甲地到乙地是上坡还是下坡', /^结论：比较两地的海拔/],
  [
    '从甲地爬到山顶要爬升多少米 图中营地与山顶的相对高度是多少 图中索道两端的高差大约是多少',
    /^结论：分别读出两[地处]的海拔，再相减/,
  ],
  // The open map
  [
    '最高点在哪里 高差多少 这里的海拔 计算相对高度 地势最高的地方在哪里 图上海拔最高的地方 这座山多高',
    /^结论：本图最高 1,496 m.*\n位置：最高点在图的中部（119\.4\d+°E，30\.9\d+°N）/,
  ],
  ['等高距是多少 本图等高距多少 等高距是几米 怎么判断等高距', /^结论：本图等高距 50 m/],
  [
    '河流会往哪里流 水往哪个方向流 河流的流向是什么 判断河流流向 怎样判断河流的流向 这里的河流向哪里 这条河往哪流',
    /最低(的地方|点)在图的.*部（1/,
  ],
  [
    '哪里适合建村庄 这里适合建村庄吗 什么地方适合种水稻 在哪里建村庄比较好 该地适合种水稻吗',
    /^结论：.*平坦.*靠近水源.*\n本图：.*坡度小于 5° 的地面占 \d+%/,
  ],
  ['哪里可以找到水源 在哪里打井', /^结论：往山谷里找.*\n本图：最低点在/],
  ['这里适合做什么 这片地形适合发展什么', /^结论：先看坡度/],
  ['河流一般出现在哪里 图中有河流吗', /^结论：河流发育在山谷里/],
  ['等高线的疏密反映了什么 说明等高线疏密与坡度的关系', /^结论：等高线越密，坡越陡/],
  ['这座山东坡陡吗 山南坡缓不缓 哪一面坡最陡', /\n本图：从最高点往下，平均坡度是北坡 \d+°/],
  ['哪里最陡 图上最陡的地方在哪', /^结论：本图最陡的地方在图的.*部（119/],
  ['地势哪边高哪边低 东边高还是西边高', /\n本图：东高西低，北高南低，中间高四周低/],
  ['哪些地方海拔超过1000米', /\n本图：海拔 1,000 m 以上的地面约占本图的 10%，图的中部最多/],
  ['山顶气温比山脚低几度', /\n本图：相对高差 1,179 m，最高处比最低处约冷 7\.1℃/],
  ['图的左上角是什么地形', /^结论：图的西北部是 山地/],
  ['图上哪一片最平 这里平坦吗', /；图的西南部最平缓。$/],
  ['这幅图的比例尺是多少', /\n本图：右下角的线段现在代表实地 \d+ k?m。$/],
  ['这幅图画的是什么地方', /\n本图：「.*」，实地 15\.4 km × 15\.4 km，中心是 119\.42/],
  ['坡度大于25度的地方应该怎么办', /^结论：25° 以上的陡坡不能开垦/],
  [
    '这是什么地形 这地方属于什么地形 判断该地的地形类型 这里的地形怎么样 描述地形 地势有什么特征 这里是山地还是丘陵',
    /^你还没框选.*\n\n结论：这块是 山地（中山）。/,
  ],
  ['从甲地能看见乙地吗 为什么山顶看不见山脚', /^结论：两点之间没有更高的地面挡住/],
  ['图上有什么 介绍一下这张图', /^图上现在是这样/],
  ['这个软件怎么用 帮助', /^这套工具的主要用法/],
]

test('only questions about the open map get its figures', () => {
  const missed = SUBJECTS.flatMap(([questions, start]) =>
    questions.split(/\s+/).filter((question) => !start.test(plainAnswer(localAnswer(question)))),
  )
  expect(missed).toEqual([])
})

/** Land of 50 km by 50 km: the west is rugged, and as steep as cells of 250 m can show. */
const foothills = (low: number) =>
  new DEM(
    200,
    200,
    Float32Array.from({ length: 40_000 }, (_, n) => {
      // Cells run row by row: n = 401 is x = 1, y = 2.
      const [x, y] = [n % 200, Math.floor(n / 200)]
      // The west swings between about 200 m and 1,000 m. Its height changes by up to 400 / 3 ≈ 133
      // m from one column to the next, which over 250 m is some 28°. The east is dead level at
      // `low`.
      return x < 100 ? 600 + 400 * Math.sin(x / 3) * Math.sin(y / 4) : low
    }),
    { cellSize: 250 },
  )

test('what is told of a map fits its land', async () => {
  const told = (question: string) => plainAnswer(localAnswer(question))
  await load(foothills(120))
  // Half of the land is level, which isn't enough to call most of it flat.
  expect(told('这是什么地形')).toContain('山地')
  expect(told('这里平坦吗')).not.toContain('大部分平坦')
  expect(quizGen().filter(({ exp }) => /平缓|坡缓/.test(exp))).toEqual([])
  // Half of it is the bottom of the sea.
  await load(foothills(-900))
  // Counted from the sea, 1,000 m at 0.6℃ per 100 m gives 6.0℃. From the sea floor it would be
  // 1,900 m and 11.4℃.
  expect(told('山顶气温比山脚低几度')).toContain('最高处海拔 1,000 m，比海边约冷 6.0℃')
  expect(told('哪里容易被淹')).not.toContain('-900')
  // The level east is the flattest part, but it lies under water, so a village has to go
  // elsewhere.
  expect(told('哪里适合建村庄')).toMatch(/图的(西|中).*部最平缓/)
  await load(genTerrain('mountain'))
})

test('a land is the one of the map when that bears its name, or lies in it', () => {
  const layer = curLayer()!
  const { name } = layer
  // Nine characters are enough to tell the kinds of reply apart.
  const start = (question: string) => plainAnswer(localAnswer(question)).slice(0, 9)
  // Exercises make mountains up, and point at the map.
  expect(['莫干山有多高', '图中青云山的海拔', '安徽省的地形'].map(start)).toEqual([
    '这个问题要由在线大',
    '结论：本图最高 1',
    '下面说的是这张图，',
  ])
  // The same question as above now gets the map's figures, because the layer bears the mountain's
  // name.
  Object.assign(layer, { name: '莫干山 DEM' })
  expect(start('莫干山有多高')).toBe('结论：本图最高 1')
  Object.assign(layer, { name })
})

test('in class the way leads through what is there', () => {
  runCommand('teachStart')
  const ways = ['怎么点名', '怎么画剖面图', '怎么切换到三维', '怎么结束上课'].map((question) => {
    const answer = localAnswer(question)
    // In class the way is told in words alone, without a button that starts a guide.
    expect(answer.some((piece) => typeof piece === 'object' && 'run' in piece)).toBe(false)
    // The first line is the heading; the way itself starts on the second.
    return plainAnswer(answer).split('\n')[1].slice(0, 8)
  })
  expect(ways).toEqual(['在页面上点右键（', '先点「工具」，打', '先退出授课（按 ', '按 Esc 键，'])
  // The ribbon is away, and B turns the screen black.
  const lost = knownHowTos()
    .map(wayOf)
    .filter((way) => /^(?!先退出授课).*(功能区|（B）)/.test(way))
  // A way that begins with leaving the class may name the ribbon, which is back by then.
  expect(lost).toEqual([])
  runCommand('teachExit')
})

test('each guide lights a control at every step, also one that a workflow has hidden', async () => {
  const missed: string[] = []
  for (const { topic } of knownHowTos()) {
    // Applied anew for each topic, so that every guide starts from the same set of hidden
    // controls, whatever the one before brought out.
    wfApply('teach', { silent: true })
    const button = howtoAnswer(topic)?.find((piece) => typeof piece === 'object' && 'run' in piece)
    if (!button) continue
    ;(button as { run(): void }).run()
    // Looked up after the guide has started. Steps whose control isn't in the page are left out,
    // and the tour's own count must agree.
    const way = HOWTO_STEPS[topic]?.filter(({ sel }) => document.querySelector(sel))
    // A topic without listed steps has a single one; this text serves just to name it in a
    // failure.
    const steps = way ?? [{ sel: 'the control' }]
    for (const [at, { sel }] of steps.entries()) {
      // The second of three steps reads 第 2 / 3 步; a lone step has no count.
      const head = steps.length > 1 ? `第 ${at + 1} / ${steps.length} 步` : '看这里'
      const title = way ? topic : '界面引导'
      // Polls, since the tour may need time to reach the step. Measuring earlier could catch the
      // light of the step before.
      await vi.waitFor(() =>
        expect(document.querySelector('#tour.show #tourHead')?.textContent).toBe(
          `${title} · ${head}`,
        ),
      )
      const light = $('tourHole').getBoundingClientRect()
      // A control that is hidden has no size, so a light narrower than 8 pixels counts as a miss.
      if (!$('tour').matches('.show') || light.width < 8) missed.push(`${topic} ${sel}`)
      const next = $('tourTip').querySelector('footer .primary')!
      if (!isOnTop(next)) missed.push(`${topic}: ${next.textContent}`)
      // Pressed last, as it moves the tour on.
      press(next)
    }
    showHome(false)
  }
  expect(missed).toEqual([])
}, 60_000)

test('a faulty cell is not where the highest point lies', async () => {
  const { cols, rows, data } = genTerrain('mountain')
  // One absurd height in the north-west corner. A plain search for the maximum would name that
  // corner instead of the summit in the middle.
  data[0] = 9999
  await load(new DEM(cols, rows, data))
  expect(plainAnswer(localAnswer('最高点在哪里'))).toContain('最高点在图的中部')
})
