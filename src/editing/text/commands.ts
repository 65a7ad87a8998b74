/*
 * Builds the commands for texts from small makers, each for one way of changing a field: on or
 * off, one of several values, or a step up or down. Changes that need more than one field go to
 * the functions of the edit module instead. The list is put together first, and at the end each
 * command is copied with the flag that lets it work during writing.
 */
import smallerSvg from 'lucide-static/icons/a-arrow-down.svg?raw'
import largerSvg from 'lucide-static/icons/a-arrow-up.svg?raw'
import outlineSvg from 'lucide-static/icons/baseline.svg?raw'
import shadowSvg from 'lucide-static/icons/blend.svg?raw'
import boldSvg from 'lucide-static/icons/bold.svg?raw'
import caseSvg from 'lucide-static/icons/case-sensitive.svg?raw'
import lessSvg from 'lucide-static/icons/indent-decrease.svg?raw'
import moreSvg from 'lucide-static/icons/indent-increase.svg?raw'
import italicSvg from 'lucide-static/icons/italic.svg?raw'
import bulletSvg from 'lucide-static/icons/list.svg?raw'
import numberSvg from 'lucide-static/icons/list-ordered.svg?raw'
import noGroundSvg from 'lucide-static/icons/paint-bucket.svg?raw'
import plainSvg from 'lucide-static/icons/remove-formatting.svg?raw'
import strikeSvg from 'lucide-static/icons/strikethrough.svg?raw'
import subSvg from 'lucide-static/icons/subscript.svg?raw'
import superSvg from 'lucide-static/icons/superscript.svg?raw'
import centerSvg from 'lucide-static/icons/text-align-center.svg?raw'
import rightSvg from 'lucide-static/icons/text-align-end.svg?raw'
import justifySvg from 'lucide-static/icons/text-align-justify.svg?raw'
import leftSvg from 'lucide-static/icons/text-align-start.svg?raw'
import underlineSvg from 'lucide-static/icons/underline.svg?raw'
import type { Command } from '../../core/joints/commands'
import { toast } from '../../core/windows/messages'
import { fieldCommand, selectedValue, stepField } from '../fields/fields'
import { clearGround, clearLook, nextCase } from './edit'

/** A look that a text has or hasn't. */
const style = (name: string, label: string, icon: string) =>
  fieldCommand({ name, value: true, off: false }, { act: `text-${name}`, label, icon })

/**
 * No off value is given, unlike in style and either, so there is no value named for going back to
 * unaligned.
 */
const aligned = (value: string, label: string, icon: string) =>
  fieldCommand({ name: 'align', value }, { act: `text-${value}`, label, icon })

/** One of several things that a text can be; pressed again, it is none of them. */
const either = (name: string, value: string, label: string, icon: string) =>
  fieldCommand({ name, value, off: '' }, { act: `text-${value}`, label, icon })

/** A field is made larger or smaller by its step. */
const stepped = (
  [act, label, icon]: [act: string, label: string, icon: string],
  name: string,
  step: number,
): Command => ({
  act,
  label,
  icon,
  repeats: true,
  run() {
    // The label is part of the message, so it has to read well after "不能再": 增大字号 gives 不能再增大字号了.
    if (!stepField(name, step)) toast(`不能再${label}了`, 1600)
  },
  // Compares with undefined, so that an indent of 0 still leaves the command enabled.
  enabled: () => selectedValue(name) !== undefined,
})

/**
 * For commands that run a function of their own instead of writing one field.
 */
const onTexts = (act: string, label: string, icon: string, run: () => void): Command => ({
  act,
  label,
  icon,
  run,
  // Asks for a field of texts instead of their type. An empty string, which is one of the cases
  // nextCase goes through, counts as a value here.
  enabled: () => selectedValue('textCase') !== undefined,
})

/**
 * Superscript and subscript share the field baseline, and bullets and numbers share list, so
 * choosing one replaces the other. Acts come from the value there but from the field name in
 * style: 'super' gives 'text-super', 'textShadow' gives 'text-textShadow'. The last entry adds a
 * title after the spread, so its tooltip text can differ from its label.
 */
const formats: Command[] = [
  stepped(['text-larger', '增大字号', largerSvg], 'size', 2),
  stepped(['text-smaller', '减小字号', smallerSvg], 'size', -2),
  style('bold', '加粗', boldSvg),
  style('italic', '斜体', italicSvg),
  style('underline', '下划线', underlineSvg),
  style('strike', '删除线', strikeSvg),
  either('baseline', 'super', '上标', superSvg),
  either('baseline', 'sub', '下标', subSvg),
  onTexts('text-case', '更改大小写', caseSvg, nextCase),
  onTexts('text-plain', '清除格式', plainSvg, clearLook),
  either('list', 'bullet', '项目符号', bulletSvg),
  either('list', 'number', '编号', numberSvg),
  stepped(['text-less', '减少缩进', lessSvg], 'indent', -1),
  stepped(['text-more', '增加缩进', moreSvg], 'indent', 1),
  aligned('left', '左对齐', leftSvg),
  aligned('center', '居中', centerSvg),
  aligned('right', '右对齐', rightSvg),
  aligned('justify', '两端对齐', justifySvg),
  style('textShadow', '文字阴影', shadowSvg),
  style('outline', '文字轮廓', outlineSvg),
  { ...onTexts('text-noBg', '去底色', noGroundSvg, clearGround), title: '去掉文字底色' },
]

/** What a text looks like changes while it is written, too. */
export const textCommands = formats.map((command): Command => ({ ...command, writesOn: true }))
