import { isRefusal, mayBeDone, mayStillArrive } from '@/changes'
import { serverTime } from '@/common'
import { ReleaseCouponByMember, ReleaseDeposit, releaseIntegralOccupyChange, ReleaseOccupy } from '@/members'
import { stored } from '@/platform'
import { createOutbox } from '../counter/outbox'
import { checkout } from '../sale/checkout'
import { onDisk } from '../sale/onDisk'
import { sale } from '../sale/state'

/**
 * A reservation in the member system that no sale needs any more. Until it is free the customer can't use these benefits
 * anywhere.
 */
interface LostReservation {
  kind: keyof typeof release
  /** The member's card, or the gift card's number. */
  number: string
  /** The reservation's own code. One that was never answered has none, so all that is reserved there is freed. */
  code?: string
  /** When it was requested, if it was never answered. */
  at?: number
}

const release = {
  /**
   * Points and coupons that were reserved together. Without a code, everything that any shop has reserved for the
   * member is freed. So that is requested only once, and not again while a late reservation may still arrive: the
   * customer may be paying elsewhere by then.
   */
  benefits: (number: string, code?: string) =>
    code ? releaseIntegralOccupyChange('two', number, code) : ReleaseCouponByMember(number),
  coupon: (number: string, code = '') => releaseIntegralOccupyChange('coupon', number, code),
  card: (number: string, code?: string) => (code ? ReleaseOccupy([code]) : ReleaseOccupy([], number)),
  account: (number: string, code = '') => ReleaseDeposit(number, code),
}

/** A refusal means that nothing is reserved. But a reservation request without an answer may still arrive later. */
async function free({ kind, number, code, at = 0 }: LostReservation) {
  const mayArrive = () => mayStillArrive(at)
  try {
    await release[kind](number, code)
  } catch (error) {
    if (!isRefusal(error) || !mayArrive()) throw error
  }
  return mayArrive() ? 'open' : undefined
}

const pendingNumbers = new Set<string>()
const isInSale = (number: string) =>
  sale.memberDetail?.cardCode === number || checkout.payments.some(({ balanceNumber }) => balanceNumber === number)

const reservations = createOutbox<LostReservation>(
  // Don't rename it: devices have stored data under this name.
  'lostHolds:',
  free,
  ({ number, code }) => !!code || !(pendingNumbers.has(number) || isInSale(number)),
)
const isAt = (kind: LostReservation['kind'], number: string) => (reservation: LostReservation) =>
  reservation.kind === kind && reservation.number.toLowerCase() === number.toLowerCase()

/** Frees a reservation that a sale no longer needs, in the background. Without an answer the till tries again. */
export const dropReservation = (...unused: LostReservation[]) => reservations.add(...unused)

/** Frees the lost reservations of a card or an account now, because it is about to be used. Returns what they were. */
export const freeLost = (kind: LostReservation['kind'], number: string) => reservations.settle(isAt(kind, number))

/**
 * Requests a reservation, which counts as lost until it is answered. The answer says nothing about an earlier one,
 * which may still arrive: that is freed when the sale has ended.
 */
export async function askToReserve<T>(kind: LostReservation['kind'], number: string, ask: () => Promise<T>) {
  const at = serverTime().getTime()
  const isThis = isAt(kind, number)
  const forget = () =>
    reservations.change((all) => all.filter((reservation) => reservation.at !== at || !isThis(reservation)))
  pendingNumbers.add(number)
  reservations.add({ kind, number, at })
  await onDisk()
  try {
    const answer = await ask()
    forget()
    return answer
  } catch (error) {
    if (!mayBeDone(error)) forget()
    throw error
  } finally {
    pendingNumbers.delete(number)
  }
}

/** The format that devices stored before cards and accounts were told apart. */
const earlier = stored<string[]>('lostHolds', { in: 'large', until: 'removed' })

export function freeLostReservations() {
  earlier.take((numbers) =>
    reservations.add(...numbers.flatMap((number) => (['card', 'account'] as const).map((kind) => ({ kind, number })))),
  )
  return reservations.sendAll()
}
