import type { Box, BoxLine } from './packing'

declare module '@/platform/storage' {
  interface StorageKeys {
    /** The box that this device packs for an order, by the order's code: the back end hears of its goods once it is sealed. */
    [box: `openBox:${string}`]: { boxInfo: Box; boxData: BoxLine[] }
  }
}
