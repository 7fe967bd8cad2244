import { markRaw, watch } from 'vue'
import { storage, whenIdle } from '@/platform'
import { state } from '@/store'
import { newOrder, posSale, sale } from './state'
import { totalCalculation } from '../cart/cart'
import { usual } from '../goods/newLine'
import { withIds } from '../lines/lineIds'
import { perLine } from '../lines/perLine'
import { openSale } from './kept'
import { followGiftCards } from '../money/balances'
import { checkout } from '../money/checkout'
import { releaseAll } from '../members/benefits'
import { nobodyJoins } from '../members/member'
import { cart, order, saleTypes, type CartLine } from './sale'

const isEmpty = () => !cart().length && !sale.memberDetail && !mustBeFinished()
/** Money that was taken, or an order that may exist: nobody may drop such a sale. */
export const mustBeFinished = () => checkout.payments.length > 0 || checkout.trades.length > 0 || !!checkout.order

/** A line without what is usual: a long cart is written after each scan. */
const short = perLine((line) =>
  Object.fromEntries(Object.entries(line).filter(([name, value]) => value !== usual[name as keyof typeof usual])),
)

/** The place of the sale that this window has in hand: a payment may still come in when another group has signed in. */
let own = openSale.here()
let owner = storage.owner()
/** What another group's till had in hand stands in its own place, and nothing of it is released in our name. */
function forgetOthers() {
  if (owner === storage.owner()) return
  owner = storage.owner()
  own = openSale.here()
  Object.assign(sale, posSale())
  Object.assign(checkout, { payments: [], trades: [], order: undefined })
}

/** Writes the sale down at once: before money moves, and before an order goes out. */
export function keepSale() {
  giveUp?.()
  giveUp = undefined
  if (isEmpty()) return own.remove()
  const { payments, trades, order: underWay } = checkout
  own.set(
    {
      // Whoever has signed out in between still has his sale at this till.
      posLogin: state.posLogin ?? own.get()?.posLogin ?? {},
      sale: { ...sale, commodityCollectionData: cart().map(short), salesman: state.salesman },
      payments,
      trades,
      order: underWay,
    },
    mustBeFinished() ? 'removed' : 'signOut',
  )
}

/** While a change waits to be written. */
let giveUp: (() => void) | undefined

/**
 * Keeps the sale on the disk for as long as a till is open: within 100 ms of each change, and when the screen has been drawn,
 * since the next code must not wait for it.
 */
export function followSale() {
  function write() {
    keepSale()
    void own.written()
  }
  const later = () => (giveUp ??= whenIdle(write, 100))
  const now = () => giveUp && keepSale()
  const hidden = () => document.visibilityState === 'hidden' && now()
  const stop = watch(
    [() => ({ ...sale }), () => ({ ...order() }), () => checkout.payments, () => checkout.order],
    later,
  )
  // Most is on the disk before the page ends; the last change is left for the next one.
  const ends = ['beforeunload', 'pagehide']
  for (const end of ends) window.addEventListener(end, now)
  document.addEventListener('visibilitychange', hidden)
  return () => {
    now()
    stop()
    for (const end of ends) window.removeEventListener(end, now)
    document.removeEventListener('visibilitychange', hidden)
  }
}

const ownerOf = (login: Record<string, unknown>) => `${login.organizationID}/${login.shopID}/${login.counterId}`

/** A sale that another counter of this device has left open. */
export function saleOfOtherTill(login: Record<string, unknown>) {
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

/** Takes up the sale that was open when the app ended. An order on its way then counts as unanswered. */
export function restoreSale() {
  forgetOthers()
  const kept = openSale.get()
  if (!kept || ownerOf(kept.posLogin) !== ownerOf(state.posLogin ?? {})) return false
  const { salesman, ...open } = kept.sale
  if (salesman !== undefined) state.salesman = salesman as typeof state.salesman
  Object.assign(sale, open, { POSMainTableData: { ...newOrder(), ...(open.POSMainTableData as object) } })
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

/**
 * Empties the sale for the next customer: nothing of the last one's benefits stays. The salesperson does, and so does
 * a number that no order has used.
 */
export function clearSale({ codeWasUsed = false } = {}) {
  const billCode = sale.mayBeOnHold ? '' : order().billCode
  // The order has used up what was held for it.
  if (!codeWasUsed) releaseAll()
  nobodyJoins()
  if (sale.salesmanBefore) state.salesman = sale.salesmanBefore
  Object.assign(sale, posSale())
  sale.currentSalesType = saleTypes.normal
  if (!codeWasUsed) sale.POSMainTableData.billCode = billCode
  checkout.payments = []
  checkout.trades = []
  checkout.order = undefined
  keepSale()
}
