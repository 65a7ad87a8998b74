import { AREAS } from './areas'
import { FACILITIES } from './facilities'
import { INDUSTRY } from './industry'
import type { SymbolCategory } from './item'
import { LANDFORMS } from './landforms'
import { POSTS } from './posts'
import { SETTLEMENTS } from './settlements'
import { SIGHTS } from './sights'
import { TRANSPORT } from './transport'
import { WATER_POWER } from './water-power'
import { ZONES } from './zones'

/** Every symbol that the program ships. */
export const SYM_LIB_DEFAULT: SymbolCategory[] = [
  { cat: '城市居民地', items: SETTLEMENTS },
  { cat: '公共设施', items: FACILITIES },
  { cat: '城市功能', items: ZONES },
  { cat: '交通设施', items: TRANSPORT },
  { cat: '自然地理', items: LANDFORMS },
  { cat: '名胜古迹', items: SIGHTS },
  { cat: '水利电力', items: WATER_POWER },
  { cat: '工矿农业', items: INDUSTRY },
  { cat: '管护设施', items: POSTS },
  { cat: '面状符号', items: AREAS },
]
