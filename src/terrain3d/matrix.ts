/** Four by four numbers, column after column. */
export type Matrix = Float32Array

/** The product a · b. */
export function m4Mul(a: ArrayLike<number>, b: ArrayLike<number>): Matrix {
  const product = new Float32Array(16)
  for (let column = 0; column < 4; column++) {
    for (let row = 0; row < 4; row++) {
      let sum = 0
      for (let k = 0; k < 4; k++) sum += a[k * 4 + row] * b[column * 4 + k]
      product[column * 4 + row] = sum
    }
  }
  return product
}

/** Maps a box onto the one that WebGL draws, without perspective. */
export function m4Ortho(
  left: number,
  right: number,
  bottom: number,
  top: number,
  near: number,
  far: number,
): Matrix {
  const [width, height, depth] = [right - left, top - bottom, far - near]
  const matrix = new Float32Array(16)
  matrix[0] = 2 / width
  matrix[5] = 2 / height
  matrix[10] = -2 / depth
  matrix[12] = -(right + left) / width
  matrix[13] = -(top + bottom) / height
  matrix[14] = -(far + near) / depth
  matrix[15] = 1
  return matrix
}
