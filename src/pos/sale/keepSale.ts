import { watch } from 'vue'
import { serverTime } from '@/common'
import { events, storage, whenIdle } from '@/platform'
import { state } from '@/store'
import { checkout, mustBeFinished } from './checkout'
import { openSale } from './kept'
import { perLine } from './perLine'
import { cart, order } from './sale'
import { posSale, sale } from './state'
import { usual } from './usualLine'

/** Whether the sale has no goods, no member, and nothing to finish. */
export const isEmpty = () => !cart().length && !sale.memberDetail && !mustBeFinished()

/** A line without its default values: a long cart is written after each scan. */
const short = perLine((line) => {
  const rest: Record<string, unknown> = {}
  // Faster than Object.fromEntries: a restored sale of 500 lines is written at once.
  for (const name of Object.keys(line) as (keyof typeof usual)[])
    if (line[name] !== usual[name]) rest[name] = line[name]
  return rest
})

/** Where this window's sale is stored: a payment may still arrive after another group has signed in. */
let own = openSale.here()
let owner = storage.owner()
/**
 * Begins with an empty sale when another group has signed in. The last group's sale stays in its own place, and nothing of
 * it is released in our name.
 */
export function forgetOthers() {
  if (owner === storage.owner()) return
  owner = storage.owner()
  own = openSale.here()
  Object.assign(sale, posSale())
  Object.assign(checkout, { payments: [], trades: [], order: undefined })
}

/** Stores the sale at once. Call it before money moves, and before an order is sent. */
export function keepSale() {
  giveUp?.()
  giveUp = undefined
  if (isEmpty()) return own.remove()
  const { payments, trades, order: underWay } = checkout
  own.set(
    {
      // After a sign-out the sale keeps the sign-in with which it was rung up.
      posLogin: state.posLogin ?? own.get()?.posLogin ?? {},
      sale: { ...sale, commodityCollectionData: cart().map(short), salesman: state.salesman },
      payments,
      trades,
      order: underWay,
      at: sale.leftAt || serverTime().getTime(),
    },
    mustBeFinished() ? 'removed' : 'signOut',
  )
}

/** Cancels the pending write, if there is one. */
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
  const now = () => void (giveUp && keepSale())
  const hidden = () => document.visibilityState === 'hidden' && now()
  const stop = watch(
    [() => ({ ...sale }), () => ({ ...order() }), () => checkout.payments, () => checkout.order],
    later,
  )
  // Most is on the disk before the page ends; the last change is left for the next page to store.
  const ends = ['beforeunload', 'pagehide']
  for (const end of ends) window.addEventListener(end, now)
  // The list of open codes may be stored without a code whose piece was just added: so the sale is stored with it.
  const stopSaving = events.on('savingValues', now)
  document.addEventListener('visibilitychange', hidden)
  return () => {
    now()
    stop()
    stopSaving()
    for (const end of ends) window.removeEventListener(end, now)
    document.removeEventListener('visibilitychange', hidden)
  }
}
