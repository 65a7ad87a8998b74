import { CHAT_KEY, EMPTY_KEY } from './chat'

/** What models of real services do, and what becomes of it: in the test of the connection, and of a question. */
export const CHAT_CASES: [
  what: string,
  model: string,
  key: string,
  test: RegExp,
  answer: RegExp,
][] = [
  [
    'a model that is gone',
    ...(['class-0', CHAT_KEY] as const),
    /连接失败.*The supported API model names are class-1.*检查「模型名称」/,
    /The supported API model names are class-1.*检查「模型名称」/s,
  ],
  [
    'an empty account',
    ...(['class-1', EMPTY_KEY] as const),
    /连接失败.*Insufficient Balance.*到服务商充值/,
    /Insufficient Balance.*到服务商充值/s,
  ],
  ['a fixed temperature', 'class-fixed', CHAT_KEY, /连接成功/, /^你问：/],
  ['1,500 tokens of thinking', 'class-thinker', CHAT_KEY, /连接成功/, /^你问：/],
  ['thinking alone', 'class-brooder', CHAT_KEY, /连接成功$/, /没来得及回答/],
  ['an answer in parts', 'class-parts', CHAT_KEY, /连接成功/, /^你问：/],
]
