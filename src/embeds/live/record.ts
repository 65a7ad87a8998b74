import { number, type Read, record, recordOf } from '../../core/basics/read-value'
import type { ObjectBase } from '../../lesson/records/objects'

/** Where a map is looked at: its middle in degrees, and a zoom of the basemap's tiles. */
export interface PlaceView {
  lon: number
  lat: number
  z: number
}

/** How terrain is looked at in 3D: angles in radians, and how large it is. */
export interface BlockView {
  yaw: number
  pitch: number
  zoom: number
}

/** A map or a 3D view of the terrain that the page shows, looked at by itself. */
export interface LiveBox extends ObjectBase {
  type: 'live'
  kind?: '2d' | '3d'
  view?: Partial<PlaceView & BlockView>
}

declare module '../../lesson/records/objects' {
  interface ObjectTypes {
    live: LiveBox
  }
}

export const readLive: Read = record({}, { view: recordOf(number) })

/** One so large is the background of its page. */
export const isBackground = ({ w, h }: ObjectBase) => w * h >= 0.45 || w >= 0.9 || h >= 0.9
