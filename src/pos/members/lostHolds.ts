import { mayBeDone, longestWork } from '@/changes'
import { serverTime } from '@/common'
import { ReleaseCouponByMember, ReleaseDeposit, releaseIntegralOccupyChange, ReleaseOccupy } from '@/members'
import { stored } from '@/platform'
import { untilAnswered } from '../counter/untilAnswered'
import { checkout } from '../sale/checkout'
import { onDisk } from '../sale/onDisk'
import { sale } from '../sale/state'

/** What the member system holds for no sale any more, or may hold. Until it is free the customer can't use it anywhere. */
interface LostHold {
  kind: keyof typeof release
  /** The member's card, or the gift card's number. */
  number: string
  /** The hold's own code. One that was never answered has none: then all goes free that this shop holds there. */
  code?: string
  /** When it was asked for, without an answer. */
  at?: number
}

const release = {
  /**
   * Points and coupons that were held together. Without a code all goes free that any shop holds for the member: so it is
   * asked for once, and not again for as long as a late hold may still arrive. The customer may be paying elsewhere by then.
   */
  benefits: (number: string, code?: string) =>
    code ? releaseIntegralOccupyChange('two', number, code) : ReleaseCouponByMember(number),
  coupon: (number: string, code = '') => releaseIntegralOccupyChange('coupon', number, code),
  card: (number: string, code?: string) => (code ? ReleaseOccupy([code]) : ReleaseOccupy([], number)),
  account: (number: string, code = '') => ReleaseDeposit(number, code),
}

/** A refusal says that nothing is held. */
async function free({ kind, number, code, at = 0 }: LostHold) {
  await release[kind](number, code)
  // What got lost on its way may still arrive.
  return serverTime().getTime() - at < longestWork ? 'open' : undefined
}

const asked = new Set<string>()
const isInSale = (number: string) =>
  sale.memberDetail?.cardCode === number || checkout.payments.some(({ balanceNumber }) => balanceNumber === number)

const holds = untilAnswered<LostHold>(
  'lostHolds:',
  free,
  ({ number, code }) => !!code || !(asked.has(number) || isInSale(number)),
)
const isAt = (kind: LostHold['kind'], number: string) => (hold: LostHold) =>
  hold.kind === kind && hold.number.toLowerCase() === number.toLowerCase()

/** Frees what a sale needs no more. Nobody waits: without an answer the till tries again. */
export const letGo = (...unused: LostHold[]) => holds.add(...unused)

/** Frees now what is lost at a card or an account, for whoever wants to use it. Answers what that was. */
export const freeLost = (kind: LostHold['kind'], number: string) => holds.settle(isAt(kind, number))

/**
 * Asks for a hold, which counts as lost until it is answered. That says nothing of an earlier one, which may still arrive:
 * it is freed when the sale has ended.
 */
export async function askForHold<T>(kind: LostHold['kind'], number: string, ask: () => Promise<T>) {
  const at = serverTime().getTime()
  const isThis = isAt(kind, number)
  const forget = () => holds.change((all) => all.filter((hold) => hold.at !== at || !isThis(hold)))
  asked.add(number)
  holds.add({ kind, number, at })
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

export function freeLostHolds() {
  earlier.take((numbers) =>
    holds.add(...numbers.flatMap((number) => (['card', 'account'] as const).map((kind) => ({ kind, number })))),
  )
  return holds.sendAll()
}
