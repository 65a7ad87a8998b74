import { CN_ATLAS } from './base-data'

const KINDS = /(土家族苗族自治州|藏族自治州|彝族自治州|傣族自治州|白族自治州|自治州|地区|林区|市)$/
const bare = (name: string) => name.replace(KINDS, '')

/**
 * Population of a part of a province in 万人; 0 when it isn't known. Names that differ only in the
 * kind of area mean the same one.
 */
export function popOf(province: string, name: string): number {
  const table = CN_ATLAS.cityPop[province]
  if (!table || !name) return 0
  const key = name in table ? name : Object.keys(table).find((other) => bare(other) === bare(name))
  return key ? table[key] : 0
}
