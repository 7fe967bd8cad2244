import { slashedNow } from '@/common'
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
  checkTime: slashedNow(),
})

export interface Outcome {
  succeeded?: boolean
  message?: string
}
