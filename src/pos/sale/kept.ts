import type { MemberAddress } from '@/members'
import { stored } from '@/platform'
import type { TillLogin } from '@/store'
import type { OpenTrade, Payment } from './payment'
import type { ChosenBatch } from '../cart/batches'
import type { OrderUnderWay } from './orderUnderWay'

/** A sale that isn't finished, as the device keeps it. */
export interface OpenSale {
  /** The sign-in at the till: a sale belongs to it. */
  posLogin: TillLogin
  /** The keys of the state that make the sale. */
  sale: Record<string, unknown>
  payments: Payment[]
  trades?: OpenTrade[]
  order?: OrderUnderWay
  /** When a user last worked on it (ms). */
  at?: number
}

/**
 * A sale with money in it is kept, and the next user of this till finishes it. Any other ends with the sign-in, and so
 * does its member.
 */
export const openSale = stored<OpenSale>('openSale', { in: 'large', until: 'removed' })
/** The result for a page that has asked for one of the member's addresses. */
export const chosenAddress = stored<MemberAddress>('chosenAddress', { in: 'session', until: 'signOut' })
/** The result for a page that has asked for the batches of goods to be added. */
export const chosenBatches = stored<{ skuId: number; batches: ChosenBatch[] }>('chosenBatches', {
  in: 'session',
  until: 'signOut',
})
