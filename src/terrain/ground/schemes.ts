export type Rgb = [red: number, green: number, blue: number]

/** A colour ramp: positions rise from 0 to 1. */
export type Ramp = [position: number, color: Rgb][]

/** Colour schemes by name; the first stands in for names that are not in the table. */
export const SCHEMES: Record<string, [position: number, color: string][]> = {
  standard: [
    [0, '#3f7d54'],
    [0.14, '#6ea85a'],
    [0.3, '#a9bf5c'],
    [0.46, '#dcc76b'],
    [0.62, '#c79c5d'],
    [0.78, '#a97140'],
    [0.9, '#8b6239'],
    [1, '#f1f1ee'],
  ],
  atlas: [
    [0, '#eaf0d9'],
    [0.18, '#d7dfa2'],
    [0.42, '#c9b178'],
    [0.66, '#ad8154'],
    [0.86, '#8d6238'],
    [1, '#f0efe9'],
  ],
  ocean: [
    [0, '#1c5b8a'],
    [0.1, '#3f8ab4'],
    [0.18, '#9ccfec'],
    [0.3, '#79b16a'],
    [0.52, '#c3b66c'],
    [0.74, '#a87b4f'],
    [1, '#e9e7e1'],
  ],
  viridis: [
    [0, '#440154'],
    [0.25, '#3b528b'],
    [0.5, '#21918c'],
    [0.75, '#5ec962'],
    [1, '#fde725'],
  ],
  sandbox: [
    [0, '#6f9a86'],
    [0.07, '#8db69a'],
    [0.18, '#b3cba6'],
    [0.3, '#cfd7ae'],
    [0.42, '#e3ddb6'],
    [0.54, '#e9d3a6'],
    [0.66, '#ddb98d'],
    [0.78, '#cb9a70'],
    [0.9, '#b9805a'],
    [1, '#e9dcbe'],
  ],
}

/** In these schemes the first so many colours are for heights up to 0 m, and the others for those above. */
export const SEA_STOPS: Record<string, number> = { ocean: 3 }

/** The name itself when there is such a scheme, else the first: old projects may name others. */
export function knownScheme(name: string): string {
  return Object.hasOwn(SCHEMES, name) ? name : 'standard'
}

const triples = new Map<string, Rgb>()

/** "#rrggbb" as channels from 0 to 255. The answer is shared: don't change it. */
export function hexRGB(color: string): Rgb {
  let triple = triples.get(color)
  if (!triple) {
    const value = Number.parseInt(color.slice(1, 7), 16)
    triple = [(value >> 16) & 255, (value >> 8) & 255, value & 255]
    triples.set(color, triple)
  }
  return triple
}

export function schemeStops(name: string): Ramp {
  return SCHEMES[name].map(([position, color]) => [position, hexRGB(color)])
}

/** The colour at `position` (0 to 1) of a ramp. */
export function rampColor(ramp: Ramp, position: number): Rgb {
  const t = position < 0 ? 0 : Math.min(position, 1)
  for (let i = 1; i < ramp.length; i++) {
    const [from, a] = ramp[i - 1]
    const [to, b] = ramp[i]
    if (from <= t && t <= to) {
      const u = (t - from) / (to - from || 1)
      const mix = (channel: 0 | 1 | 2) => Math.trunc(a[channel] + (b[channel] - a[channel]) * u)
      return [mix(0), mix(1), mix(2)]
    }
  }
  return ramp[ramp.length - 1][1]
}
