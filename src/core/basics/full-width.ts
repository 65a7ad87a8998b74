/** What Chinese input methods send for points and dashes beside the full-width signs. */
const POINTS = /[。｡・]/g
const DASHES = /[−–—]/g

/**
 * Half-width signs for the full-width letters, digits and signs that an input method sends, for whoever
 * reads numbers, codes and addresses. It drops nothing.
 */
export const halfWidth = (text: string): string =>
  text
    .replace(/[！-～]/g, (sign) => String.fromCharCode(sign.charCodeAt(0) - 0xfee0))
    .replaceAll('\u3000', ' ')
    .replace(POINTS, '.')
    .replace(DASHES, '-')
