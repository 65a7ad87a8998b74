/*
 * Builds the commands for texts from three makers: one switches a field on and off, one writes a
 * value into the shared align field, and one steps the size. No state is kept here, as values are
 * read and changed through the field helpers.
 */
import smallerSvg from 'lucide-static/icons/a-arrow-down.svg?raw'
import largerSvg from 'lucide-static/icons/a-arrow-up.svg?raw'
import boldSvg from 'lucide-static/icons/bold.svg?raw'
import italicSvg from 'lucide-static/icons/italic.svg?raw'
import centerSvg from 'lucide-static/icons/text-align-center.svg?raw'
import rightSvg from 'lucide-static/icons/text-align-end.svg?raw'
import leftSvg from 'lucide-static/icons/text-align-start.svg?raw'
import underlineSvg from 'lucide-static/icons/underline.svg?raw'
import type { Command } from '../core/commands'
import { fieldCommand, selectedValue, stepField } from './fields'

/** A look that a text has or hasn't. */
const style = (name: string, label: string, icon: string) =>
  fieldCommand({ name, value: true, off: false }, { act: `text-${name}`, label, icon })

/**
 * The value is also part of the act: 'left' gives 'text-left'. Unlike style, this names no off
 * value.
 */
const aligned = (value: string, label: string, icon: string) =>
  fieldCommand({ name: 'align', value }, { act: `text-${value}`, label, icon })

/**
 * Larger and smaller share this step and differ only in its sign.
 */
const STEP = 2

const sized = (act: string, label: string, icon: string, step: number): Command => ({
  ...{ act, label, icon, repeats: true },
  run: () => void stepField('size', step),
  // Only undefined disables the command; a value of 0 would not.
  enabled: () => selectedValue('size') !== undefined,
})

export const textCommands: Command[] = [
  sized('text-larger', '加大字号', largerSvg, STEP),
  sized('text-smaller', '减小字号', smallerSvg, -STEP),
  style('bold', '加粗', boldSvg),
  style('italic', '斜体', italicSvg),
  style('underline', '下划线', underlineSvg),
  aligned('left', '左对齐', leftSvg),
  aligned('center', '居中', centerSvg),
  aligned('right', '右对齐', rightSvg),
]
