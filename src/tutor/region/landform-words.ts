/** The words of school books for the kinds of land, and what they mean. */
export const KINDS = {
  平原: '海拔较低，多在 200 m 以下，地面宽广平坦',
  丘陵: '海拔多在 500 m 以下，相对高差一般小于 200 m，坡度较缓',
  山地: '海拔多在 500 m 以上，相对高差一般在 200 m 以上，坡度较陡',
  高原: '海拔高，多在 500 m 以上，顶面起伏不大',
  盆地: '中间低、四周高',
} satisfies Record<string, string>

/** The parts of landforms, each with the sign by which contours show it. */
export const PARTS = {
  山顶: '等高线闭合，最内圈数值最高',
  山脊: '等高线向低处凸出',
  山谷: '等高线向高处凸出，谷底可能有河流',
  鞍部: '两个山顶之间的低处，两组闭合等高线在这里相对',
  洼地: '等高线闭合，最内圈数值最低',
  陡崖: '几条等高线重合在一起',
  平缓地面: '等高线非常稀疏',
  缓坡: '等高线较稀疏',
  陡坡: '等高线密集',
  很陡的坡: '等高线非常密集',
} satisfies Record<string, string>

export type Part = keyof typeof PARTS

/** Each word with its meaning, one after the other. */
export const explained = (words: object) =>
  Object.entries(words)
    .map(([word, meaning]) => `${word}（${meaning}）`)
    .join('、')
