import { shallowRef } from 'vue'
import { changeAmount, checkout } from '../money/checkout'
import { clearSale } from '../openSale'

/** What the cashier still sees of the last customer. */
export interface LastSale {
  id: number
  billCode: string
  payamount: number | string
  change: number
}
export const lastSale = shallowRef<LastSale>()

/** Ends a sale whose order was made. Nothing that follows can undo it or holds up the next one. */
export function returnPOS() {
  const { sent, id } = checkout.order!
  const { billCode, payamount } = sent.sdPosOrderInputDto
  const sale = { id: id!, billCode, payamount, change: changeAmount() }
  clearSale({ codeWasUsed: true })
  lastSale.value = sale
}
