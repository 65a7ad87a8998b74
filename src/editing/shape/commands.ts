/*
 * Commands that set the look of shapes: a standard size, a solid or dashed line, and no border.
 * The two dash commands write opposite values into one field, while the others are enabled only
 * when the selection has a stroke value.
 */
import noneSvg from 'lucide-static/icons/circle-slash.svg?raw'
import dashSvg from 'lucide-static/icons/ellipsis.svg?raw'
import solidSvg from 'lucide-static/icons/minus.svg?raw'
import backSvg from 'lucide-static/icons/rotate-ccw.svg?raw'
import type { Command } from '../../core/joints/commands'
import { toast } from '../../core/windows/messages'
import { changeSelected, fieldCommand, selectedValue, setField } from '../fields/fields'

const isShape = () => selectedValue('stroke') !== undefined

/** As large as new ones. */
function resetSize() {
  // Sides are shares of the page: on 960 by 540, 0.15 and 0.267 both come to about 144, a square.
  const isEdit = changeSelected((objects) => {
    for (const object of objects) Object.assign(object, { w: 0.15, h: 0.267 })
  })
  if (!isEdit) toast('已经是这个大小', 1600)
}

export const shapeCommands: Command[] = [
  {
    act: 'shapeSize',
    label: '重置大小',
    icon: backSvg,
    run: resetSize,
    enabled: isShape,
  },
  fieldCommand(
    { name: 'dash', value: false },
    { act: 'shapeSolid', label: '实线', icon: solidSvg },
  ),
  fieldCommand({ name: 'dash', value: true }, { act: 'shapeDash', label: '虚线', icon: dashSvg }),
  {
    act: 'shapeBare',
    label: '去掉边框',
    icon: noneSvg,
    run: () => void setField('strokeWidth', 0),
    enabled: isShape,
  },
]
