import { createRequire } from 'node:module'
import * as platform from './electron'

// The host asks for `electron` and gets this layer. It is the same file that runs on the real one.
const require = createRequire(import.meta.url)
const modules = require('node:module')
const load = modules._load
modules._load = (name: string, ...rest: unknown[]) =>
  name === 'electron' ? platform : load(name, ...rest)
require('./host.cjs')
