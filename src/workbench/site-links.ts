import siteSvg from 'lucide-static/icons/arrow-left.svg?raw'
import worldSvg from 'lucide-static/icons/boxes.svg?raw'
import type { Command } from '../core/joints/commands'
import { toast } from '../core/windows/messages'

/** Pages of the product's website, below the address of its server, and the models beside us. */
const SITE = '/'
const MODEL_WORLD = '/models/'
const CATALOGUE = 'models.json'

/** The website stands around the document only where a server delivers both. */
const isOnSite = () => location.protocol.startsWith('http') && !!window.TOLVANE_API

const leaveFor = (page: string) => () =>
  location.assign(new URL(page, new URL(window.TOLVANE_API ?? '', location.href)))

export const siteCommands: Command[] = [
  {
    act: 'site',
    label: '返回官网',
    icon: siteSvg,
    exists: isOnSite,
    run: leaveFor(SITE),
    keepsAtlas: true,
  },
  {
    act: 'world',
    label: '模型世界',
    icon: worldSvg,
    exists: isOnSite,
    run: leaveFor(MODEL_WORLD),
    keepsAtlas: true,
  },
]

/** Greets a user who took a model from the model world along. Without the catalogue, nothing. */
async function greet(id: string) {
  try {
    const { models } = await (await fetch(CATALOGUE)).json()
    const model = models.find((other: { id: string }) => other.id === id)
    // The home page hides the hints of the map.
    if (model) toast(`已领取模型「${model.name}」：在左侧载入数据，或放进课节让学生一起做`, 5600)
  } catch {
    // The greeting is only a courtesy.
  }
}

export function startSiteLinks() {
  const id = new URLSearchParams(location.search).get('model')
  if (id && isOnSite()) greet(id)
}
