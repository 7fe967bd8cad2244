import { dateText, serverTime } from '@/common'
import type { RequestHeader } from './header'

/** The body of every step of a review. */
export const reviewBody = (
  moduleUrl: string,
  { ouId, id, createrId }: Pick<RequestHeader, 'ouId' | 'id' | 'createrId'>,
  checkResult: number,
  checkNote = '',
) => ({
  ouId,
  id: Number(id),
  moduleUrl,
  checkResult,
  checkNote,
  createdBy: createrId,
  checkTime: dateText(serverTime(), 'Y/m/dTH:i:s.000Z', 'UTC'),
})

export interface Outcome {
  succeeded?: boolean
  message?: string
}
