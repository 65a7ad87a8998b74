import {
  atMost,
  color,
  listOf,
  number,
  oneOf,
  record,
  text,
  withDefault,
} from '../../core/basics/read-value'
import type { ObjectBase } from '../../lesson/records/objects'

export const KINDS = { bar: '柱状图', line: '折线图', pie: '饼图' }

export type ChartKind = keyof typeof KINDS

/** One series of labelled numbers. */
export interface ChartObject extends ObjectBase {
  type: 'chart'
  kind?: ChartKind
  title?: string
  labels?: string[]
  values?: number[]
  /** Of bars and line; the slices of a pie have colours of their own. */
  color?: string
  bg?: string
  titleColor?: string
  /** How many times as large its letters are as the width alone makes them. Charts from before have none. */
  letters?: number
}

declare module '../../lesson/records/objects' {
  interface ObjectTypes {
    chart: ChartObject
  }
}

export const MOST_ITEMS = 12

export interface Item {
  label: string
  value: number
}

/** What the chart shows, in order. */
export function itemsOf({ labels = [], values = [] }: ChartObject): Item[] {
  return values.slice(0, MOST_ITEMS).map((value, at) => ({
    label: labels[at] || `项${at + 1}`,
    value,
  }))
}

const value = (entry: unknown) => number(entry) ?? (Number.parseFloat(String(entry)) || 0)

/** Takes a chart from a file: no colour may lead to an address. */
export const readChart = record(
  { values: withDefault(listOf(value), () => []), labels: withDefault(listOf(text), () => []) },
  {
    kind: oneOf(...Object.keys(KINDS)),
    title: text,
    color,
    bg: color,
    titleColor: color,
    letters: atMost(4),
  },
)
