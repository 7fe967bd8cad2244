import type { Counted } from './recording'
import type { SubmitType } from './submissionPages'

export type Waiting = Counted & { locationCode: string }

declare module '@/platform/storage' {
  interface StorageKeys {
    /** What was counted for this order (0: the new one) and is not yet in its local lines: a reload must not lose it. */
    countsWaiting: { id: number; goods: Waiting[] }
    /** How counts are submitted on this device, if not chosen each time: 0 overwrites, 1 adds. */
    stocktakingOrderSubmitType: SubmitType
  }
}
