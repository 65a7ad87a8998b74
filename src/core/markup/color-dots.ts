import { h, setAttr } from './element'

/** Buttons for a row of the class `color-dots`, one for each colour, which are named by it. */
export const colorDots = (colors: Record<string, string>, choose: (color: string) => void) =>
  Object.entries(colors).map(([color, title]) =>
    h('button', {
      type: 'button',
      class: 'roomy',
      title,
      'aria-label': title,
      'data-color': color,
      style: `background:${color}`,
      onclick: () => choose(color),
    }),
  )

/** Shows which colour of a row is the chosen one; it may have none of that. */
export function markColorDot(row: HTMLElement, chosen: string) {
  for (const dot of row.querySelectorAll<HTMLElement>('[data-color]')) {
    setAttr(dot, 'aria-pressed', String(dot.dataset.color === chosen.toLowerCase()))
  }
}
