/*
 * Checks that files left out are grouped by reason in one message, which is empty when all were
 * taken.
 */
import { expect, test } from 'vitest'
import { advisers, besides, tellLeftOut } from './brought'

test('files that were not taken are told by the reason, with the advice of who knows them', () => {
  advisers.push(({ name }) => (name.endsWith('.shp') ? '要从「导入 SHP」打开' : undefined))
  const files = ['山.tif', '甲.doc', '县界.shp', '乙.doc'].map((name) => new File([], name))
  const left = besides({ files, folders: ['资料'] }, files.slice(0, 1))
  // Both .doc files share the fallback reason, so they stand together although the .shp lies
  // between them.
  expect(tellLeftOut(left)).toBe(
    '没有放进来：「甲.doc」「乙.doc」格式不支持；「县界.shp」要从「导入 SHP」打开；「资料」是文件夹，请拖里面的文件',
  )
  expect(tellLeftOut(besides({ files, folders: [] }, files))).toBe('')
})
