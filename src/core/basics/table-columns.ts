/**
 * Which column of a table holds what, by its heading without a unit. "X坐标" is none of them: surveys call the
 * way north so, others the way east.
 */
const COLUMNS = {
  name: /name|名称|店名|名字/,
  lon: /^(lon|lng|longitude|经度|东经|x)$/,
  lat: /^(lat|latitude|纬度|北纬|y)$/,
  height: /^(z|h|dem|elev|elevation|height|alt|altitude|高程值?|海拔|(海拔)?高度)$/,
  kind: /kind|type|类别|类型|分类/,
}

const titleOf = (cell: string) =>
  cell
    .trim()
    .toLowerCase()
    .replace(/\s*[(（[/°].*/, '')

/** Where each column stands; -1 where no heading names it. */
export function findColumns(head: string[]): Record<keyof typeof COLUMNS, number> {
  const titles = head.map(titleOf)
  const column = (title: RegExp) => titles.findIndex((cell) => title.test(cell))
  const { name, lon, lat, height, kind } = COLUMNS
  return {
    name: column(name),
    lon: column(lon),
    lat: column(lat),
    height: column(height),
    kind: column(kind),
  }
}
