import { stored, storedFamily } from '@/platform'
import type { Box, BoxLine } from './packing'

/** How boxes are made on this device: 2 numbered by the back end, 1 by scanning their labels. */
export const packingEnterType = stored<number>('packingEnterType', { in: 'local', until: 'removed' })
/** The open box that this device packs for an order, by the order's code. The back end only gets its goods when it is sealed. */
export const openBoxes = storedFamily<{ boxInfo: Box; boxData: BoxLine[] }>('openBox:', {
  in: 'large',
  until: 'removed',
})
