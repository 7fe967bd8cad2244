import { markRaw } from 'vue'
import { patch, readDate, serverTime } from '@/common'
import { state, type TillLogin } from '@/store'
import type { Activity } from '../cart/activity'
import { totalCalculation } from '../cart/cart'
import { withIds } from '../cart/lineIds'
import { followGiftCards } from '../payment/balances'
import { checkout } from '../sale/checkout'
import { forgetOtherGroup, isEmpty, keepSale } from '../sale/keepSale'
import { openSale } from '../sale/kept'
import { cart, type CartLine, type Employee } from '../sale/sale'
import { newOrder, sale } from '../sale/state'
import { usual } from '../sale/lineDefaults'

const ownerOf = (login: TillLogin) => `${login.organizationID}/${login.shopID}/${login.counterId}`

/** A sale that another counter of this device has left open. */
export function saleOfOtherTill(login: TillLogin) {
  const keptSale = openSale.get()
  return keptSale && ownerOf(keptSale.posLogin) !== ownerOf(login) ? keptSale : undefined
}

/** A sale that was kept before its lines had ids names the chosen one by its place. */
function knowByIds() {
  const chosenIdOrPlace = sale.commodityCollectionClick
  if (typeof chosenIdOrPlace === 'number') sale.commodityCollectionClick = cart()[chosenIdOrPlace]?.lineId ?? ''
}

/** Within this time its customer is still here. */
const tenMinutes = 600_000
/** In a shop that is open past midnight, the day before ends this much later. */
const fourHours = 4 * 3_600_000
/** Customers don't come back for goods of an earlier day, nor if they have only shown a card. */
export function isSaleForgotten() {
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
 * has signed out since, only this sale keeps its salesperson: the next ones are those of `usualSalesman`.
 */
export function restoreSale(usualSalesman?: Employee) {
  forgetOtherGroup()
  const keptSale = openSale.get()
  if (!keptSale || ownerOf(keptSale.posLogin) !== ownerOf(state.posLogin ?? {})) return false
  // Earlier releases kept replaced promotions for the whole sale, by the lines' ids.
  const { salesman, replacedActivities = {}, ...saleFields } = keptSale.sale
  const isOthers = !state.salesman && keptSale.posLogin.employeeTypeID !== state.posLogin?.employeeTypeID
  if (salesman !== undefined) state.salesman = salesman as typeof state.salesman
  patch(sale, saleFields, { POSMainTableData: { ...newOrder(), ...(saleFields.POSMainTableData as object) } })
  const { at = Infinity } = keptSale
  sale.leftAt = serverTime().getTime() - at > tenMinutes ? at : 0
  if (isOthers) sale.salesmanBefore = usualSalesman ?? 'nobody'
  const lines = ((keptSale.sale.commodityCollectionData ?? []) as CartLine[]).map((line) => ({
    ...usual,
    replacedActivity: (replacedActivities as Record<string, Activity>)[line.lineId],
    ...line,
  }))
  sale.commodityCollectionData = markRaw(withIds(lines))
  knowByIds()
  checkout.payments = keptSale.payments
  checkout.trades = keptSale.trades ?? []
  checkout.order = keptSale.order?.stage === 'sent' ? { ...keptSale.order, stage: 'unanswered' } : keptSale.order
  if (isEmpty()) return false
  totalCalculation()
  // A card that was only looked at keeps no prices.
  followGiftCards()
  return true
}
