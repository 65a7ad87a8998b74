import { setAttr, setText } from '../../core/markup/element'
import { type SignInAnswer, trySignIn } from '../../core/outside/server'
import { ServerError } from '../../core/outside/server-errors'

/** What is wrong with a new password; empty when nothing is. */
export function pwdOk(password: string): string {
  if (password.length < 8) return '密码至少 8 位'
  const isMixed = /[a-z]/i.test(password) && /\d/.test(password)
  return isMixed ? '' : '密码要同时含字母和数字'
}

/** Fails with what is wrong with a new password that was typed twice. */
export function checkNewPassword(password: string, again: string) {
  const problem = pwdOk(password)
  if (problem) throw new Error(problem)
  if (!again) throw new Error('请再输入一次密码确认')
  if (again !== password) throw new Error('两次输入的密码不一致，请重新确认')
}

/** What the server says to whom it doesn't let in, with an account or without. */
const NOT_LET_IN = ['BAD_CREDENTIALS', 'NO_ACCOUNT']

/**
 * Whether the account has this password, only signing in can tell: the answer is empty when it hasn't, and
 * missing when it doesn't count any more.
 */
export async function tryPassword(
  email: string | undefined,
  password: string,
): Promise<Partial<SignInAnswer> | undefined> {
  try {
    return await trySignIn<SignInAnswer>('/auth/login', { email, password })
  } catch (error) {
    if (error instanceof ServerError && NOT_LET_IN.includes(error.code)) return {}
    throw error
  }
}

/** Tells below the second field, as it is typed, whether both are the same. */
export function compareAsTyped(
  first: HTMLInputElement,
  second: HTMLInputElement,
  hint: HTMLElement,
) {
  const compare = () => {
    const isSame = first.value === second.value
    setText(hint, second.value && (isSame ? '两次输入一致' : '两次输入的密码不一致'))
    hint.classList.toggle('bad', !isSame)
  }
  for (const field of [first, second]) field.addEventListener('input', compare)
  return compare
}

function showPassword(eye: HTMLElement, isShown: boolean) {
  const title = isShown ? '隐藏密码' : '显示密码'
  eye.previousElementSibling!.setAttribute('type', isShown ? 'text' : 'password')
  eye.classList.toggle('on', isShown)
  for (const name of ['title', 'aria-label']) setAttr(eye, name, title)
}

const eyesIn = (box: HTMLElement) => box.querySelectorAll<HTMLElement>('.eye')

/** The buttons `eye` beside password fields show what was typed. */
export function letShowPasswords(box: HTMLElement) {
  for (const eye of eyesIn(box)) {
    // The focus stays in the field.
    eye.addEventListener('pointerdown', (event) => event.preventDefault())
    eye.addEventListener('mousedown', (event) => event.preventDefault())
    eye.addEventListener('click', () => showPassword(eye, !eye.matches('.on')))
  }
}

export function hidePasswords(box: HTMLElement) {
  for (const eye of eyesIn(box)) showPassword(eye, false)
}
