/** A value from 0 to 1 for a whole-numbered place; the same on every machine. */
function hash2(ix: number, iy: number, seed: number): number {
  let h = Math.imul(ix, 374761393) ^ Math.imul(iy, 668265263) ^ Math.imul(seed, 1274126177)
  h = Math.imul(h ^ (h >>> 13), 1274126177)
  return ((h ^ (h >>> 16)) >>> 0) / 4294967295
}

/** Value noise: smooth between whole-numbered places, 0 to 1. */
function vnoise(x: number, y: number, seed: number): number {
  const ix = Math.floor(x)
  const iy = Math.floor(y)
  const fx = x - ix
  const fy = y - iy
  const u = fx * fx * (3 - 2 * fx)
  const v = fy * fy * (3 - 2 * fy)
  const a = hash2(ix, iy, seed)
  const b = hash2(ix + 1, iy, seed)
  const c = hash2(ix, iy + 1, seed)
  const d = hash2(ix + 1, iy + 1, seed)
  return a + (b - a) * u + (c - a) * v + (a - b - c + d) * u * v
}

/** Several octaves of value noise, 0 to 1. */
export function fbm(x: number, y: number, octaves: number, seed: number): number {
  let sum = 0
  let norm = 0
  let amplitude = 1
  let frequency = 1
  for (let i = 0; i < octaves; i++) {
    sum += amplitude * vnoise(x * frequency, y * frequency, seed + 131 * i)
    norm += amplitude
    amplitude *= 0.5
    frequency *= 2.03
  }
  return sum / norm
}

/** Noise with sharp crests, 0 to 1. */
export function ridged(x: number, y: number, octaves: number, seed: number): number {
  let sum = 0
  let norm = 0
  let amplitude = 1
  let frequency = 1
  for (let i = 0; i < octaves; i++) {
    const crest = 1 - Math.abs(2 * vnoise(x * frequency, y * frequency, seed + 71 * i) - 1)
    sum += amplitude * crest * crest
    norm += amplitude
    amplitude *= 0.46
    frequency *= 2.07
  }
  return sum / norm
}
