import { holdsCtrl, type KeyLayer } from '../../core/input/input'
import { takeBackCorner } from './parcels'

/** While a parcel is being drawn, undo takes back its last corner. */
export const landKeys: KeyLayer = {
  key: (event) => event.key.toLowerCase() === 'z' && holdsCtrl(event) && takeBackCorner(),
}
