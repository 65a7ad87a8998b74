/*
 * Checks that `blobOf` makes a file anew while its bytes can't be read back.
 */
import { expect, test, vi } from 'vitest'
import { blobOf } from './browser-file'

test('a file waits until the browser has room for all of it', async () => {
  const read = vi.spyOn(Blob.prototype, 'arrayBuffer')
  const refuse = async () => {
    throw new DOMException('The requested file could not be read', 'NotReadableError')
  }
  read.mockImplementationOnce(refuse).mockImplementationOnce(refuse)
  const file = await blobOf(['一课', '的全部'])
  // Two refused reads, 250 ms apart, then one that succeeds.
  expect(read).toHaveBeenCalledTimes(3)
  expect(await file.text()).toBe('一课的全部')
  read.mockRestore()
})
