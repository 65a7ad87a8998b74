import { runCommand } from '../../core/joints/commands'
import { hasSignIn } from '../../core/outside/server'
import { serverAddress } from '../../core/outside/server-address'
import { toast } from '../../core/windows/messages'
import { LESSON } from '../../lesson/records/state'
import { insertModelPage, type Side } from './insert'
import { type Model, ownIdOf } from './model'
import { pickPlace } from './page-picker'

/** Whether a model can be opened now: those of the platform need an account. Tells why not. */
export function isUsable(model: Model): boolean {
  if (ownIdOf(model)) return true
  if (!model.url) {
    const why = serverAddress()
      ? '这个模型没有可打开的地址'
      : '这台电脑还没设置服务器地址，先在账号里填一次'
    toast(why, 3600)
  } else if (!hasSignIn()) {
    toast('先登录 Tolvane 账号，再使用平台模型', 3200)
    runCommand('account')
  } else return true
  return false
}

/** Makes a page of the lesson from a model, where the user wants it; `then` hears that it is there. */
export function putInLesson(model: Model, then: () => void) {
  const insert = (index?: number, side?: Side) => {
    if (isUsable(model) && insertModelPage(model, index, side)) then()
  }
  if (LESSON.slides.length) pickPlace(insert)
  else insert()
}
