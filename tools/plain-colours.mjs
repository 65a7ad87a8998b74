/** A mixture: the first colour, its share in percent, the second colour. Each may be a `var()`. */
const MIXTURE = /color-mix\(in srgb, (\S+) ([\d.]+)%, ([^\s()]+(?:\([^()]*\))?)\)/g

const NAMED = { white: '#ffffff', transparent: '#00000000' }

/** Red, green and blue from 0 to 255, and opacity, which is all or none. */
function channels(colour, variables) {
  const name = colour.match(/^var\((.+)\)$/)?.[1]
  if (name) return channels(variables.get(name) ?? `${name}, which has no value`, variables)
  const digits = (NAMED[colour] ?? colour).match(/^#(..)(..)(..)(..)?$/)?.slice(1)
  if (!digits) throw new Error(`Only colours like #a1b2c3 can be mixed, not ${colour}`)
  const [red, green, blue, alpha = 255] = digits.map((pair) => pair && Number.parseInt(pair, 16))
  return [red, green, blue, alpha / 255]
}

function mix([first, percent, second], variables) {
  const [a, b] = [channels(first, variables), channels(second, variables)]
  const [ofA, ofB] = [a[3] * percent, b[3] * (100 - percent)]
  const parts = [0, 1, 2].map((i) => Math.round((a[i] * ofA + b[i] * ofB) / (ofA + ofB)))
  return `rgb(${parts.join(' ')} / ${ofA + ofB}%)`
}

const valuesOf = (rule) =>
  rule.nodes.filter(({ prop }) => prop?.startsWith('--')).map(({ prop, value }) => [prop, value])

/**
 * Counts mixed colours out for each colour theme: browsers before 111 can't mix, and paint nothing
 * instead. Each mixture becomes a variable beside those that it is made of.
 */
export const plainColours = {
  postcssPlugin: 'plain-colours',
  OnceExit(sheet) {
    const mixtures = new Map()
    sheet.walkDecls((declaration) => {
      declaration.value = declaration.value
        .replace(/\s+/g, ' ')
        .replace(MIXTURE, (text, ...parts) => {
          if (!mixtures.has(text))
            mixtures.set(text, [`--mixed-${mixtures.size + 1}`, parts.slice(0, 3)])
          return `var(${mixtures.get(text)[0]})`
        })
    })
    if (!mixtures.size) return
    const themes = sheet.nodes.filter(({ selector }) => selector?.startsWith(':root'))
    const basic = themes.filter(({ selector }) => selector === ':root').flatMap(valuesOf)
    for (const theme of themes) {
      const variables = new Map([...basic, ...valuesOf(theme)])
      const { source } = theme
      for (const [prop, parts] of mixtures.values()) {
        theme.append({ prop, value: mix(parts, variables), source })
      }
    }
  },
}
