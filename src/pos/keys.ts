import type { MemberAddress } from '@/members'
import type { OpenTrade } from './gateway/collect'
import type { OrderUnderWay } from './order/orderUnderWay'
import type { GiftRow } from './lines/gifts'
import type { ChosenBatch } from './lines/batches'
import type { Payment } from './money/payment'

/** A sale that isn't finished, as the device keeps it. */
export interface OpenSale {
  /** Who signed in where: a sale belongs to its till. */
  posLogin: Record<string, unknown>
  /** The keys of the state that make the sale. */
  sale: Record<string, unknown>
  payments: Payment[]
  trades?: OpenTrade[]
  order?: OrderUnderWay
}

declare module '@/platform/events' {
  interface AppEvents {
    /** The codes of a gift's pieces have changed: its row, with all of them. */
    inputUnique: [{ data: GiftRow }]
  }
}
declare module '@/platform/storage' {
  interface StorageKeys {
    openSale: OpenSale
    /** The answer to whoever asks for one of the member's addresses. */
    chosenAddress: MemberAddress
    /** The answer to whoever asks for batches of goods to come. */
    chosenBatches: { skuId: number; batches: ChosenBatch[] }
  }
}
