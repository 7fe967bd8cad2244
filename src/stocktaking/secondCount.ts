import { reviewLog } from '@/bills/review'
import { orNothing } from '@/changes'
import { readDate, serverTime } from '@/common'
import { assumed } from './assumed'
import { notePresentCount, presentCountKnownAt } from './counts/earlierCounts'
import { sentPieces, unsentPieces } from './counts/sentLines'
import { lastSubmission, waitingPieces } from './counts/submissionCopy'
import type { Order } from './order'
import { requestOf } from './submission/submissionPages'
import { isAnySubmitted, submittedQty } from './submission/submittedLines'

/**
 * How a count starts again at 0. "load": the order's goods are loaded again, which clears what all devices have
 * submitted. "drop": the goods were already loaded again, and this device only has to drop the pieces that it
 * submitted. "clear": this device also drops pieces that it never submitted. "empty": this device's zones are set to 0.
 */
export type FreshStart = 'load' | 'drop' | 'clear' | 'empty'

/** Pieces of an earlier count, to which new pieces would be added. */
export interface EarlierCount {
  /** Pieces submitted by this device, and by all. */
  ownSubmittedQty: number
  submittedQty: number
  /** Pieces that exist only on this device. */
  unsentQty: number
  /** The unsent pieces may belong to the first or to the second count: only the user knows. */
  isUnsure: boolean
  isSecond: boolean
  ways: FreshStart[]
}

/** When the order was created, sent for review and taken back. Not needed for an order that is counted only once. */
async function reviewTimes(order: Order) {
  if (!order.header.secondCountEnabled || !assumed.firstCountStays) return []
  const steps = await orNothing(reviewLog(order, { quiet: true }))
  return (steps ?? []).map(({ createdTime }) => readDate(createdTime).getTime())
}

/** Whether the order was sent for review after this device had submitted its lines, or before it had any lines. */
async function isReviewedSince(order: Order, steps: number[]) {
  const submission = await lastSubmission(order.header.billCode)
  // The first step is the creation of the order.
  if (!submission) return order.isElsewhere && steps.length > 1
  return steps.some((time) => time > requestOf(submission).sign)
}

/** Whether pieces that were never submitted may be older than a review. If there are none, later ones are new. */
async function mayPredateReview(billCode: string, unsentQty: number, steps: number[], now: number) {
  const knownAt = await presentCountKnownAt(billCode)
  if (unsentQty && steps.length > 1 && steps.some((time) => time > knownAt)) return true
  await notePresentCount(billCode, now)
  return false
}

/**
 * The counts that may have to be put aside before the order is counted any further. Only the user knows whether a colleague
 * has already begun the second count, because the back end's lines don't show it.
 */
export async function earlierCount(order: Order): Promise<EarlierCount | undefined> {
  const { id, header, isElsewhere, isModifiable } = order
  const { billCode, zoning } = header
  if (!id || !isModifiable) return undefined
  const now = serverTime().getTime()
  const steps = await reviewTimes(order)
  const isReviewed = await isReviewedSince(order, steps)
  // A submission that was cut off is finished first, unless it belongs to the previous count.
  const isOpen = !!(await lastSubmission(billCode))?.isOpen
  if (isOpen && !isReviewed) return undefined
  const sentQty = await sentPieces(billCode, zoning)
  const waitingQty = isOpen ? await waitingPieces(billCode) : 0
  const ownQty = sentQty + waitingQty
  // Joins all lines of the order, so it runs early only for one that was reviewed before.
  const countUnsent = async () => Math.max((await unsentPieces(billCode)) - waitingQty, 0)
  const earlyUnsentQty = steps.length > 1 ? await countUnsent() : 0
  const isUnsure = steps.length > 0 && (await mayPredateReview(billCode, earlyUnsentQty, steps, now))
  if (!ownQty && !isUnsure && (zoning || !isElsewhere)) return undefined

  const quiet = { quiet: true }
  // The number of pieces only matters for a second count.
  const isOld = isUnsure || isReviewed
  if (!isOld && !isElsewhere && (zoning || (await isAnySubmitted(id, zoning, quiet)))) return undefined
  // If the order's lines couldn't be loaded, the page shows 0 pieces, which doesn't mean that there are none.
  const shownQty = isElsewhere ? order.totalQty : 0
  const backEndQty = shownQty || (isElsewhere || isOld ? await submittedQty(id, zoning, quiet) : 0)
  const isSecond = isUnsure || (backEndQty > 0 && isReviewed)
  const isBegunAnew = !zoning && ownQty > 0 && !backEndQty
  if (!isSecond && !isBegunAnew) return undefined
  const ways: FreshStart[] = zoning ? ['empty'] : []
  if (!zoning && backEndQty) ways.push('load')
  if (!zoning && ownQty) ways.push('drop')
  if (!zoning && isUnsure) ways.push('clear')
  const unsentQty = earlyUnsentQty || (await countUnsent())
  return { ownSubmittedQty: ownQty, submittedQty: backEndQty, unsentQty, isUnsure, isSecond, ways }
}
