import { publish } from './publish'
import { start } from './start'

publish()
start()
