import { stored } from '@/platform'
import type { SubmitType } from './submissionPages'

/** How counts are submitted on this device, if not chosen each time: 0 overwrites, 1 adds. */
export const stocktakingOrderSubmitType = stored<SubmitType>('stocktakingOrderSubmitType', {
  in: 'local',
  until: 'removed',
})
