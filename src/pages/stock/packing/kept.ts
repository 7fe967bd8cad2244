import { stored, storedFamily } from '@/platform'
import type { Box, BoxLine } from './packing'

/** Where boxes come from here: 2 by themselves, 1 by their labels. */
export const packingEnterType = stored<number>('packingEnterType', { in: 'local', until: 'removed' })
/** The box that this device packs for an order, by the order's code: the back end hears of its goods once it is sealed. */
export const openBoxes = storedFamily<{ boxInfo: Box; boxData: BoxLine[] }>('openBox:', {
  in: 'large',
  until: 'removed',
})
