/**
 * Units by their kind. The number says how much larger a unit is than others of its kind, as a power of ten;
 * those of `ODD` are larger by other steps.
 */
const POWERS: Record<string, Record<string, number>> = {
  length: {
    毫米: 0,
    厘米: 1,
    分米: 2,
    米: 3,
    千米: 6,
    公里: 6,
    mm: 0,
    cm: 1,
    dm: 2,
    m: 3,
    km: 6,
  },
  area: {
    平方厘米: 0,
    平方米: 4,
    公顷: 8,
    平方千米: 10,
    平方公里: 10,
    '㎡': 4,
    '㎢': 10,
    'cm²': 0,
    cm2: 0,
    'm²': 4,
    m2: 4,
    ha: 8,
    'km²': 10,
    km2: 10,
  },
  volume: {
    毫升: 0,
    立方厘米: 0,
    升: 3,
    立方米: 6,
    立方千米: 15,
    立方公里: 15,
    ml: 0,
    l: 3,
    'm³': 6,
    m3: 6,
    'km³': 15,
    km3: 15,
  },
  mass: { 毫克: 0, 克: 3, 千克: 6, 公斤: 6, 吨: 9, mg: 0, g: 3, kg: 6, t: 9 },
  share: { '‰': 0, '%': 1 },
}

const ODD: Record<string, string[]> = {
  length: ['海里', '里'],
  area: ['亩'],
  mass: ['斤'],
  time: ['秒', '分钟', '小时', '天', 's', 'min', 'h'],
}

/** What stands behind a number. */
export interface Unit {
  /** Only numbers of one kind can be compared. */
  kind: string
  power: number
  /** What can't be brought to another unit: the odd one itself, and what it is reckoned by, as in "米/秒". */
  own: string
}

const units = new Map<string, Unit>([
  ...Object.entries(POWERS).flatMap(([kind, powers]) =>
    Object.entries(powers).map(([name, power]) => [name, { kind, power, own: '' }] as const),
  ),
  ...Object.entries(ODD).flatMap(([kind, names]) =>
    names.map((own) => [own, { kind, power: 0, own }] as const),
  ),
])

/** The longest first: "千米" is no "米". */
const named = (isLatin: boolean) =>
  [...units.keys()]
    .filter((name) => /^[a-z]/.test(name) === isLatin)
    .sort((one, other) => other.length - one.length)
    .join('|')

const UNIT = new RegExp(
  `^ ?(?:(${named(true)})(?![a-z\\d²³])|(${named(false)}))([/每]\\p{L}+)?`,
  'iu',
)

/** The unit that a text begins with, if it is known. */
export function unitIn(text: string): Unit | undefined {
  const [, latin, chinese, per = ''] = UNIT.exec(text) ?? []
  const unit = units.get(latin?.toLowerCase() ?? chinese)
  return unit && { ...unit, kind: unit.kind + (per && '/'), own: unit.own + per }
}
