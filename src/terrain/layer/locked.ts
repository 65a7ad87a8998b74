import { curLayer } from '../../core/state/layers'
import { toast } from '../../core/windows/messages'

/** Whether the current layer is locked. The user is told how to unlock it. */
export function refusesTools(): boolean {
  const layer = curLayer()
  if (layer?.locked) toast(`图层「${layer.name}」已锁定，先在右侧图层栏解锁`, 2600)
  return !!layer?.locked
}
