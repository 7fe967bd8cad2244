import type { Box, BoxLine } from './packing'

declare module '@/platform/storage' {
  interface StorageKeys {
    /** Where boxes come from here: 2 by themselves, 1 by their labels. */
    packingEnterType: number
    /** The box that this device packs for an order, by the order's code: the back end hears of its goods once it is sealed. */
    [box: `openBox:${string}`]: { boxInfo: Box; boxData: BoxLine[] }
  }
}
