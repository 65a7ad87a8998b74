import type { ObjectBase, PageObject } from './objects'

/**
 * What layouts put on a page for the teacher to fill. A text is one for as long as it has these words,
 * also in lessons that were made before anybody knew it by them.
 */
export const WORDS = {
  title: '单击输入标题',
  subtitle: '副标题 / 班级 · 姓名',
  body: '单击输入正文\n· 第一条\n· 第二条',
  left: '左栏内容',
  right: '右栏内容',
  caption: '在这里写说明文字。\n右侧框里放地图或照片：选中页面 → 插入 → 图片。',
  picture: '在这里插入图片',
}

/** What a new text says. A press selects it like any other. */
export const NEW_TEXT = '双击编辑文字'

const says = (object: PageObject, words: readonly string[]) =>
  object.type === 'text' && words.includes(object.text ?? '')

const isLabel = (object: PageObject) => says(object, [WORDS.picture])

const isFrame = (object: PageObject) =>
  object.type === 'shape' && (object.kind ?? 'rect') === 'rect' && !!object.dash

function isAround(frame: ObjectBase, { x, y, w, h }: ObjectBase): boolean {
  const [right, down] = [x + w / 2 - frame.x, y + h / 2 - frame.y]
  return right > 0 && right < frame.w && down > 0 && down < frame.h
}

/** The dashed frame that waits for a picture, and the label in it. */
export function emptyFrame(
  page: readonly PageObject[],
): [frame: PageObject, label: PageObject] | undefined {
  for (const label of page.filter(isLabel)) {
    const frame = page.find((object) => isFrame(object) && isAround(object, label))
    if (frame) return [frame, label]
  }
  return undefined
}

/** Whether an object waits for a picture: the label, or the frame around it. */
export const awaitsPicture = (object: PageObject, page: readonly PageObject[]): boolean =>
  isLabel(object) ||
  (isFrame(object) && page.some((label) => isLabel(label) && isAround(object, label)))

/** Whether an object of a page still waits to be filled. */
export const isPlaceholder = (object: PageObject, page: readonly PageObject[]): boolean =>
  says(object, Object.values(WORDS)) || awaitsPicture(object, page)

/** The same, and texts that nobody has written anything into. */
export const isUnfilled = (object: PageObject, page: readonly PageObject[]): boolean =>
  says(object, [NEW_TEXT]) || isPlaceholder(object, page)
