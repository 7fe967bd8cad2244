import { reviewLog } from '@/bills/review'
import { readDate } from '@/common'
import { assumed } from './assumed'
import { countedPlaces, ownPieces } from './counts/sentLines'
import { lastSubmission, waitingPieces } from './counts/submissionCopy'
import type { Order } from './order'
import { requestOf } from './submission/submissionPages'
import { submittedPage } from './submission/submittedLines'

/**
 * How a count begins at 0. "load": the order's goods are loaded anew, which clears what all devices have submitted. "drop": that has
 * been done, and only this device has to let go of its earlier count. "empty": its zones are set to 0.
 */
export type FreshStart = 'load' | 'drop' | 'empty'

/** Pieces that were counted before, and that new ones would be added to. */
export interface EarlierCount {
  /** Submitted from this device, and by all. */
  own: number
  there: number
  /** Pieces that stand on this device only. */
  unsent: number
  isSecond: boolean
  ways: FreshStart[]
}

/** Whether the order was sent for review after this device had submitted its lines, or before it had any. */
async function isReviewedSince(order: Order) {
  const steps = await reviewLog(order, { quiet: true })
  const last = await lastSubmission(order.header.billCode)
  // The first step made the order.
  if (!last) return order.isElsewhere && steps.length > 1
  return steps.some(({ createdTime }) => readDate(createdTime).getTime() > requestOf(last).sign)
}

/**
 * What may have to be put aside before the order is counted any further. Only the user knows whether a colleague has begun the
 * second count already: the back end's lines don't tell.
 */
export async function earlierCount(order: Order): Promise<EarlierCount | undefined> {
  const { id, header, isElsewhere, isModifiable } = order
  const { billCode, zoning, secondCountEnabled } = header
  if (!id || !isModifiable) return undefined
  const mayBeSecond = secondCountEnabled && assumed.firstCountStays
  // A submission that was cut off is finished first, unless it is of the count before.
  const isOpen = !!(await lastSubmission(billCode))?.isOpen
  if (isOpen && !(mayBeSecond && (await isReviewedSince(order)))) return undefined
  const sent = [...(await ownPieces(billCode, { inZones: zoning })).values()].reduce((sum, qty) => sum + qty, 0)
  const waiting = isOpen ? await waitingPieces(billCode) : 0
  const own = sent + waiting
  if (!own && (zoning || !isElsewhere)) return undefined
  const there = isElsewhere ? order.totalQty : (await submittedPage(id, zoning, 0, 1, { quiet: true })).totalQty
  const counted = (await countedPlaces(billCode)).reduce((sum, { newQty }) => sum + newQty, 0)
  const pieces = { own, there, unsent: Math.max(counted - waiting, 0) }
  const isSecond = mayBeSecond && there > 0 && (await isReviewedSince(order))
  if (zoning) return isSecond ? { ...pieces, isSecond, ways: ['empty'] } : undefined
  if (own && !there) return { ...pieces, isSecond, ways: ['drop'] }
  return isSecond ? { ...pieces, isSecond, ways: own ? ['load', 'drop'] : ['load'] } : undefined
}
