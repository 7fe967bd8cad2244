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
 * How a count begins at 0. "load": the order's goods are loaded anew, which clears what all devices have submitted. "drop": that has
 * been done, and only this device has to let go of what it submitted. "clear": and of what it never submitted. "empty": its zones are
 * set to 0.
 */
export type FreshStart = 'load' | 'drop' | 'clear' | 'empty'

/** Pieces that were counted before, and that new ones would be added to. */
export interface EarlierCount {
  /** Submitted from this device, and by all. */
  own: number
  there: number
  /** Pieces that stand on this device only. */
  unsent: number
  /** The unsent ones may be of the first count or of the second: only their user knows. */
  isUnsure: boolean
  isSecond: boolean
  ways: FreshStart[]
}

/** When the order was made, sent for review and taken back. Nobody has to know of one that is counted once. */
async function reviewTimes(order: Order) {
  if (!order.header.secondCountEnabled || !assumed.firstCountStays) return []
  const steps = await orNothing(reviewLog(order, { quiet: true }))
  return (steps ?? []).map(({ createdTime }) => readDate(createdTime).getTime())
}

/** Whether the order was sent for review after this device had submitted its lines, or before it had any. */
async function isReviewedSince(order: Order, steps: number[]) {
  const last = await lastSubmission(order.header.billCode)
  // The first step made the order.
  if (!last) return order.isElsewhere && steps.length > 1
  return steps.some((time) => time > requestOf(last).sign)
}

/** Whether pieces that were never submitted may be older than a review. Where there are none, those to come are new. */
async function mayBeOfBefore(billCode: string, unsent: number, steps: number[], now: number) {
  const knownAt = await presentCountKnownAt(billCode)
  if (unsent && steps.length > 1 && steps.some((time) => time > knownAt)) return true
  await notePresentCount(billCode, now)
  return false
}

/**
 * The counts that may have to be put aside before the order is counted any further. Only the user knows whether a colleague
 * has begun the second count already: the back end's lines don't tell.
 */
export async function earlierCount(order: Order): Promise<EarlierCount | undefined> {
  const { id, header, isElsewhere, isModifiable } = order
  const { billCode, zoning } = header
  if (!id || !isModifiable) return undefined
  const now = serverTime().getTime()
  const steps = await reviewTimes(order)
  const isReviewed = await isReviewedSince(order, steps)
  // A submission that was cut off is finished first, unless it is of the count before.
  const isOpen = !!(await lastSubmission(billCode))?.isOpen
  if (isOpen && !isReviewed) return undefined
  const sent = await sentPieces(billCode, zoning)
  const waiting = isOpen ? await waitingPieces(billCode) : 0
  const own = sent + waiting
  // Joins all lines of the order: only one that was reviewed before needs it.
  const unsentSince = async () => Math.max((await unsentPieces(billCode)) - waiting, 0)
  const unsentBefore = steps.length > 1 ? await unsentSince() : 0
  const isUnsure = steps.length > 0 && (await mayBeOfBefore(billCode, unsentBefore, steps, now))
  if (!own && !isUnsure && (zoning || !isElsewhere)) return undefined

  const quiet = { quiet: true }
  // How many there are matters only to a second count.
  const isOld = isUnsure || isReviewed
  if (!isOld && !isElsewhere && (zoning || (await isAnySubmitted(id, zoning, quiet)))) return undefined
  // An order whose lines didn't load shows none, which says nothing.
  const shown = isElsewhere ? order.totalQty : 0
  const there = shown || (isElsewhere || isOld ? await submittedQty(id, zoning, quiet) : 0)
  const isSecond = isUnsure || (there > 0 && isReviewed)
  const isBegunAnew = !zoning && own > 0 && !there
  if (!isSecond && !isBegunAnew) return undefined
  const ways: FreshStart[] = zoning ? ['empty'] : []
  if (!zoning && there) ways.push('load')
  if (!zoning && own) ways.push('drop')
  if (!zoning && isUnsure) ways.push('clear')
  const unsent = unsentBefore || (await unsentSince())
  return { own, there, unsent, isUnsure, isSecond, ways }
}
