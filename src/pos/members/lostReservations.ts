import { isRefusal, mayBeDone, mayStillArrive } from '@/changes'
import { serverTime } from '@/common'
import { ReleaseCouponByMember, ReleaseDeposit, releaseIntegralOccupyChange, ReleaseOccupy } from '@/members'
import { stored } from '@/platform'
import { untilAnswered } from '../counter/untilAnswered'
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
  /**
   * The reservation's own code. One that was never answered has none: then all goes free that this shop has reserved there.
   */
  code?: string
  /** When it was asked for, without an answer. */
  at?: number
}

const release = {
  /**
   * Points and coupons that were reserved together. Without a code all goes free that any shop has reserved for the member:
   * so it is asked for once, and not again for as long as a late reservation may still arrive. The customer may be paying
   * elsewhere by then.
   */
  benefits: (number: string, code?: string) =>
    code ? releaseIntegralOccupyChange('two', number, code) : ReleaseCouponByMember(number),
  coupon: (number: string, code = '') => releaseIntegralOccupyChange('coupon', number, code),
  card: (number: string, code?: string) => (code ? ReleaseOccupy([code]) : ReleaseOccupy([], number)),
  account: (number: string, code = '') => ReleaseDeposit(number, code),
}

/** A refusal says that nothing is reserved. But a request without an answer may still arrive, and reserve after this. */
async function free({ kind, number, code, at = 0 }: LostReservation) {
  const mayArrive = () => mayStillArrive(at)
  try {
    await release[kind](number, code)
  } catch (error) {
    if (!isRefusal(error) || !mayArrive()) throw error
  }
  return mayArrive() ? 'open' : undefined
}

const asked = new Set<string>()
const isInSale = (number: string) =>
  sale.memberDetail?.cardCode === number || checkout.payments.some(({ balanceNumber }) => balanceNumber === number)

const reservations = untilAnswered<LostReservation>(
  // Devices store them under this name: it stays.
  'lostHolds:',
  free,
  ({ number, code }) => !!code || !(asked.has(number) || isInSale(number)),
)
const isAt = (kind: LostReservation['kind'], number: string) => (reservation: LostReservation) =>
  reservation.kind === kind && reservation.number.toLowerCase() === number.toLowerCase()

/** Frees what a sale needs no more. Nobody waits: without an answer the till tries again. */
export const letGo = (...unused: LostReservation[]) => reservations.add(...unused)

/** Frees now what is lost at a card or an account, for whoever wants to use it. Answers what that was. */
export const freeLost = (kind: LostReservation['kind'], number: string) => reservations.settle(isAt(kind, number))

/**
 * Asks for a reservation, which counts as lost until it is answered. That says nothing of an earlier one, which may still
 * arrive: it is freed when the sale has ended.
 */
export async function askToReserve<T>(kind: LostReservation['kind'], number: string, ask: () => Promise<T>) {
  const at = serverTime().getTime()
  const isThis = isAt(kind, number)
  const forget = () =>
    reservations.change((all) => all.filter((reservation) => reservation.at !== at || !isThis(reservation)))
  asked.add(number)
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
    asked.delete(number)
  }
}

/** As devices kept them before they knew cards from accounts. */
const earlier = stored<string[]>('lostHolds', { in: 'large', until: 'removed' })

export function freeLostReservations() {
  earlier.take((numbers) =>
    reservations.add(...numbers.flatMap((number) => (['card', 'account'] as const).map((kind) => ({ kind, number })))),
  )
  return reservations.sendAll()
}
