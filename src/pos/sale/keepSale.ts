import { watch } from 'vue'
import { patch, serverTime } from '@/common'
import { events, storage, whenIdle } from '@/platform'
import { state } from '@/store'
import { checkout, mustBeFinished } from './checkout'
import { openSale } from './kept'
import { perLine } from './perLine'
import { cart, order } from './sale'
import { newSale, sale } from './state'
import { usual } from './lineDefaults'

/** Whether the sale has no goods, no member, and nothing to finish. */
export const isEmpty = () => !cart().length && !sale.memberDetail && !mustBeFinished()

/** A line without its default values: a long cart is written after each scan. */
const withoutDefaults = perLine((line) => {
  const fields: Record<string, unknown> = {}
  // Faster than Object.fromEntries: a restored sale of 500 lines is written at once.
  for (const name of Object.keys(line) as (keyof typeof usual)[])
    if (line[name] !== usual[name]) fields[name] = line[name]
  return fields
})

/** Where this window's sale is stored: a payment may still arrive after another group has signed in. */
let storedSale = openSale.ofPresentOwner()
let owner = storage.owner()
/**
 * Begins with an empty sale when another group has signed in. The last group's sale stays in its own place, and nothing of
 * it is released in our name.
 */
export function forgetOtherGroup() {
  if (owner === storage.owner()) return
  owner = storage.owner()
  storedSale = openSale.ofPresentOwner()
  patch(sale, newSale())
  patch(checkout, { payments: [], trades: [], order: undefined })
}

/** Stores the sale at once. Call it before money moves, and before an order is sent. */
export function keepSale() {
  cancelWrite?.()
  cancelWrite = undefined
  if (isEmpty()) return storedSale.remove()
  const { payments, trades, order: underWay } = checkout
  storedSale.set(
    {
      // After a sign-out the sale keeps the sign-in with which it was rung up.
      posLogin: state.posLogin ?? storedSale.get()?.posLogin ?? {},
      sale: { ...sale, commodityCollectionData: cart().map(withoutDefaults), salesman: state.salesman },
      payments,
      trades,
      order: underWay,
      at: sale.leftAt || serverTime().getTime(),
    },
    mustBeFinished() ? 'removed' : 'signOut',
  )
}

/** Cancels the pending write, if there is one. */
let cancelWrite: (() => void) | undefined

/**
 * Keeps the sale on the disk for as long as a till is open: within 100 ms of each change, and when the screen has been drawn,
 * since the next code must not wait for it.
 */
export function followSale() {
  function write() {
    keepSale()
    void storedSale.written()
  }
  const saveLater = () => (cancelWrite ??= whenIdle(write, 100))
  const saveNow = () => void (cancelWrite && keepSale())
  const onHidden = () => document.visibilityState === 'hidden' && saveNow()
  const stop = watch(
    [() => ({ ...sale }), () => ({ ...order() }), () => checkout.payments, () => checkout.order],
    saveLater,
  )
  // Most is on the disk before the page ends; the last change is left for the next page to store.
  const endEvents = ['beforeunload', 'pagehide']
  for (const end of endEvents) window.addEventListener(end, saveNow)
  // The list of open codes may be stored without a code whose piece was just added: so the sale is stored with it.
  const stopSaving = events.on('savingValues', saveNow)
  document.addEventListener('visibilitychange', onHidden)
  return () => {
    saveNow()
    stop()
    stopSaving()
    for (const end of endEvents) window.removeEventListener(end, saveNow)
    document.removeEventListener('visibilitychange', onHidden)
  }
}
