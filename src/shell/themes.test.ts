/*
 * Measures the contrast of text and ground colours as the page computes them under each theme,
 * then checks that a chosen theme outlasts a restart. Both tests work on one opened home page, so
 * a theme set on its root element stays until something replaces it.
 */
import { beforeAll, expect, test } from 'vitest'
import { enter, openHome } from '../../test/workbench'
import { $ } from '../core/markup/element'
import { startThemes, THEMES } from './themes'

const TEXTS = ['txt', 'txt2', 'accent', 'accent-d', 'ridge', 'good', 'bad', 'warn']
const GROUNDS = ['bg', 'panel', 'panel2', 'accent-l', 'ppt-hover', 'ppt-on']

/** How bright a colour such as "#3e6e5a" looks, up to 1. */
function brightness(colour: string): number {
  const [red, green, blue] = [1, 3, 5].map((at) => {
    const share = Number.parseInt(colour.slice(at, at + 2), 16) / 255
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4
  })
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue
}

function contrast(text: string, ground: string): number {
  // Sorted, so the quotient is at least 1 whichever colour is brighter: black and white give 1.05
  // / 0.05 = 21.
  const [dark, light] = [brightness(text), brightness(ground)].sort((a, b) => a - b)
  return (light + 0.05) / (dark + 0.05)
}

beforeAll(openHome)

test.each(Object.keys(THEMES))('in the theme %s each text can be read on each ground', (theme) => {
  const root = document.documentElement
  root.dataset.theme = theme
  const colour = (name: string) => getComputedStyle(root).getPropertyValue(`--${name}`)
  const pairs = TEXTS.flatMap((text) => GROUNDS.map((ground) => [text, ground]))
  // Negated rather than "< 4.5", so that NaN counts as faint: a missing variable or a short "#fff"
  // yields it.
  const faint = pairs.filter(([text, ground]) => !(contrast(colour(text), colour(ground)) >= 4.5))
  expect(faint).toEqual([])
})

test('a theme that is chosen is there at the next start, too', () => {
  const { dataset } = document.documentElement
  enter('themeSel', 'sea')
  expect([dataset.theme, $('toast').textContent]).toEqual(['sea', '已切换到「海盐」配色'])
  // Bypasses applyTheme, so the store still holds "sea" and only startThemes can bring it back.
  dataset.theme = 'classic'
  startThemes()
  expect([dataset.theme, $<HTMLSelectElement>('themeSel').value]).toEqual(['sea', 'sea'])
})
