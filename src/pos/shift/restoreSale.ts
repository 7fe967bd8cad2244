import { markRaw } from 'vue'
import { readDate, serverTime } from '@/common'
import { state, type TillLogin } from '@/store'
import { totalCalculation } from '../cart/cart'
import { withIds } from '../cart/lineIds'
import { followGiftCards } from '../payment/balances'
import { checkout } from '../sale/checkout'
import { forgetOthers, isEmpty, keepSale } from '../sale/keepSale'
import { openSale } from '../sale/kept'
import { cart, type CartLine, type Employee } from '../sale/sale'
import { newOrder, sale } from '../sale/state'
import { usual } from '../sale/usualLine'

const ownerOf = (login: TillLogin) => `${login.organizationID}/${login.shopID}/${login.counterId}`

/** A sale that another counter of this device has left open. */
export function saleOfOtherTill(login: TillLogin) {
  const kept = openSale.get()
  return kept && ownerOf(kept.posLogin) !== ownerOf(login) ? kept : undefined
}

/** A sale that was kept before its lines had ids names them by their numbers and places. */
function knowByIds() {
  const { replacedActivities: replaced, commodityCollectionClick: chosen } = sale
  sale.replacedActivities = Object.fromEntries(
    cart().flatMap(({ lineId, seq }) => {
      const activity = replaced[lineId] ?? replaced[seq]
      return activity ? [[lineId, activity]] : []
    }),
  )
  if (typeof chosen === 'number') sale.commodityCollectionClick = cart()[chosen]?.lineId ?? ''
}

/** Within this time its customer is still here. */
const tenMinutes = 600_000
/** In a shop that is open past midnight, the day before ends this much later. */
const fourHours = 4 * 3_600_000
/** Customers don't come back for goods of an earlier day, nor if they have only shown a card. */
export function isForgotten() {
  const begin = readDate(serverTime().getTime() - fourHours).setHours(0, 0, 0, 0)
  return sale.leftAt > 0 && !(cart().length && sale.leftAt >= begin)
}

/** Marks a sale that was left alone as continued. */
export function goOnWithSale() {
  if (!sale.leftAt) return
  sale.leftAt = 0
  keepSale()
}

/**
 * Restores the sale that was open when the app ended. An order that was being sent then counts as unanswered. If its cashier
 * has signed out since, only this sale keeps its salesperson: the next ones are those of `own`.
 */
export function restoreSale(own?: Employee) {
  forgetOthers()
  const kept = openSale.get()
  if (!kept || ownerOf(kept.posLogin) !== ownerOf(state.posLogin ?? {})) return false
  const { salesman, ...open } = kept.sale
  const isOthers = !state.salesman && kept.posLogin.employeeTypeID !== state.posLogin?.employeeTypeID
  if (salesman !== undefined) state.salesman = salesman as typeof state.salesman
  Object.assign(sale, open, { POSMainTableData: { ...newOrder(), ...(open.POSMainTableData as object) } })
  const { at = Infinity } = kept
  sale.leftAt = serverTime().getTime() - at > tenMinutes ? at : 0
  if (isOthers) sale.salesmanBefore = own ?? 'nobody'
  const lines = ((kept.sale.commodityCollectionData ?? []) as CartLine[]).map((line) => ({ ...usual, ...line }))
  sale.commodityCollectionData = markRaw(withIds(lines))
  knowByIds()
  checkout.payments = kept.payments
  checkout.trades = kept.trades ?? []
  checkout.order = kept.order?.stage === 'sent' ? { ...kept.order, stage: 'unanswered' } : kept.order
  if (isEmpty()) return false
  totalCalculation()
  // A card that was only looked at keeps no prices.
  followGiftCards()
  return true
}
