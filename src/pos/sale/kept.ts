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
  /** When somebody has worked on it last (ms). */
  at?: number
}

/** With money in it, it stays: whoever opens this till next finishes it. Else it ends with the sign-in, and its member with it. */
export const openSale = stored<OpenSale>('openSale', { in: 'large', until: 'removed' })
/** The answer to whoever asks for one of the member's addresses. */
export const chosenAddress = stored<MemberAddress>('chosenAddress', { in: 'session', until: 'signOut' })
/** The answer to whoever asks for batches of goods to come. */
export const chosenBatches = stored<{ skuId: number; batches: ChosenBatch[] }>('chosenBatches', {
  in: 'session',
  until: 'signOut',
})
