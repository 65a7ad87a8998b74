import { announce } from '../../core/joints/announce'
import { type PinStyle, S } from '../../core/state/state'

const FIRST: PinStyle = { size: 30, color: '#d92b2b', sym: 'pin' }

/** The look of the next pin or symbol. */
export const pinPreset = (): PinStyle => ({ ...FIRST, ...S.pinStyle })

export function setPinPreset(change: Partial<PinStyle>) {
  S.pinStyle = { ...pinPreset(), ...change }
  announce('selection')
}
