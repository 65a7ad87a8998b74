/** The colours of the drawings. All but white give way to the colour of a placed symbol. */
export const WHITE = '#fff'
export const INK = '#2b3440'
export const RED = '#c0392b'
export const BLUE = '#3b6fd0'
export const WATER = '#3b8ec4'
export const GREY = '#4a5768'
export const STONE = '#6b6455'
export const BROWN = '#8a5a2b'
export const SAND = '#b8862f'
export const GREEN = '#3a7d44'
export const CURRENT = 'currentColor'

/** A filled shape. Its corners are rounded by a line of the same colour, `soft` units wide. */
export function solid(d: string, colour: string, soft = 1): string {
  return (
    `<path d="${d}" fill="${colour}" stroke="${colour}" stroke-width="${soft}" ` +
    'stroke-linejoin="round"/>'
  )
}

/** A line with round ends. */
export function line(d: string, colour: string, width: number): string {
  return (
    `<path d="${d}" fill="none" stroke="${colour}" stroke-width="${width}" ` +
    'stroke-linecap="round" stroke-linejoin="round"/>'
  )
}

export function disc(x: number, y: number, r: number, colour: string): string {
  return `<circle cx="${x}" cy="${y}" r="${r}" fill="${colour}"/>`
}

export function ring(x: number, y: number, r: number, colour: string, width: number): string {
  return (
    `<circle cx="${x}" cy="${y}" r="${r}" fill="${WHITE}" stroke="${colour}" ` +
    `stroke-width="${width}"/>`
  )
}

/** The frame that road signs share. */
export function sign(colour: string, pictogram: string): string {
  return solid('M4 4h16v16H4z', colour, 3) + pictogram
}

/** White bold text in the middle of the drawing. `y` is its baseline. */
export function text(content: string, y: number, size: number): string {
  return (
    `<text x="12" y="${y}" text-anchor="middle" font-family="Arial, sans-serif" ` +
    `font-size="${size}" font-weight="700" fill="${WHITE}">${content}</text>`
  )
}
