import { stored } from '@/platform'
import type { Counted } from './recording'
import type { SubmitType } from './submissionPages'

export type Waiting = Counted & { locationCode: string }

/** What was counted for this order (0: the new one) and is not yet in its local lines: a reload must not lose it. */
export const countsWaiting = stored<{ id: number; goods: Waiting[] }>('countsWaiting', {
  in: 'session',
  until: 'removed',
})
/** How counts are submitted on this device, if not chosen each time: 0 overwrites, 1 adds. */
export const stocktakingOrderSubmitType = stored<SubmitType>('stocktakingOrderSubmitType', {
  in: 'local',
  until: 'removed',
})
