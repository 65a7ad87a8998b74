import refreshSvg from 'lucide-static/icons/refresh-cw.svg?raw'
import { keep, kept } from '../core/basics/keep'
import { on } from '../core/joints/announce'
import type { Command } from '../core/joints/commands'
import { serverAddress } from '../core/outside/server-address'
import { toast } from '../core/windows/messages'

/** The user's switch for updates of the interface, which are on until it says "1". */
const KEY = 'tolvane.hot.off'

export const areUpdatesAllowed = () => kept(KEY) !== '1'

/** Tells the host whether updates are allowed, which it remembers. */
function tellHost() {
  window.Tolvane?.hotAllow?.(areUpdatesAllowed())
}

/** Tells the host where a newer document may be, unless the user wants none. */
function reportServer() {
  if (serverAddress() && areUpdatesAllowed()) window.Tolvane?.hotReport?.(serverAddress())
}

export function allowUpdates(isAllowed: boolean): boolean {
  keep(KEY, isAllowed ? '0' : '1')
  tellHost()
  return areUpdatesAllowed()
}

function toggle() {
  const text = allowUpdates(!areUpdatesAllowed())
    ? '界面自动更新：开 —— 服务器有新界面时启动会换过来（exe 本身不会被替换）'
    : '界面自动更新：关 —— 不再从服务器下载新界面，重启仍是 exe 自带的那一份'
  toast(text, 4800)
}

export const hotToggle: Command = {
  act: 'hotToggle',
  label: '界面自动更新',
  title: '界面自动更新：从服务器下载新界面',
  icon: refreshSvg,
  exists: () => !!window.Tolvane?.hotReport,
  on: areUpdatesAllowed,
  run: toggle,
}

export function startHotSwitch() {
  tellHost()
  reportServer()
  on('user', reportServer)
}
