import { networkInterfaces } from 'node:os'

/** Adapters of virtual machines and tunnels, which no phone reaches. */
const VIRTUAL = /vmware|virtualbox|vbox|vethernet|hyper-v|docker|tap|tun|loopback/i

interface LanAddress {
  ip: string
  /** The network interface. */
  name: string
  score: number
}

function scoreOf(ip: string, name: string): number {
  const [a, b] = ip.split('.').map(Number)
  let score = 0
  if (a === 192 && b === 168) score = 3
  else if (a === 10) score = 2
  else if (a === 172 && b >= 16 && b <= 31) score = 1
  return VIRTUAL.test(name) ? score - 5 : score
}

/** The addresses at which a phone on the same network may reach this computer, best first. */
export function lanAddresses(interfaces = networkInterfaces()): LanAddress[] {
  return Object.entries(interfaces)
    .flatMap(([name, entries = []]) => entries.map((entry) => ({ ...entry, name })))
    .filter((entry) => entry.family === 'IPv4' && !entry.internal)
    .filter((entry) => !entry.address.startsWith('169.254.'))
    .map(({ address, name }) => ({ ip: address, name, score: scoreOf(address, name) }))
    .sort((a, b) => b.score - a.score)
}
