import { expect, test } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { openDialogs } from '@/platform/feedback/dialogs'
import { clearSale } from '@/pos/members'
import { checkout, sale } from '@/pos/sale'
import { state, today } from '@/store'
import { useWhoSells } from './useWhoSells'

const nothing = () => {}
const addGoods = () => void Object.assign(sale, { commodityCollectionData: [{ seq: 1, qty: 1 }] })
function addPaidGoods() {
  addGoods()
  Object.assign(checkout, { payments: [{ amount: 50 }] })
}

const passMidnight = () => void (today.value = 'tomorrow')

/** Whether a till asks who sells. The `first` happens before its page is opened, and `then` when it is open. */
async function asks(signedInOn: string | undefined, first: () => void, then: () => void) {
  const till = effectScope()
  const day = today.value
  state.posLogin = { signedInOn }
  first()
  const isOpen = () => true
  const host = { isOpen, isInView: isOpen, salespersons: ref([]), signInAgain: async () => {} }
  const { askBeforeSale } = till.run(() => useWhoSells(host))!
  then()
  await nextTick()
  askBeforeSale()
  const hasAsked = openDialogs.length > 0
  till.stop()
  today.value = day
  openDialogs.splice(0)
  clearSale()
  return hasAsked
}

test.each([
  // Signed in:                today, today but handed over since, yesterday
  ['an empty cart', nothing, nothing, [false, false, true]],
  ['the first goods of a sale', nothing, addGoods, [false, true, true]],
  ['goods of a sale that goes on', addGoods, nothing, [false, false, false]],
  ['goods of a sale that goes on past midnight', addGoods, passMidnight, [false, false, false]],
  ['goods for which money was taken', nothing, addPaidGoods, [false, false, false]],
])('the till asks who sells before a sale, not during one: with %s', async (_cart, first, then, expected) => {
  const asked = []
  for (const signedInOn of [today.value, undefined, 'yesterday']) asked.push(await asks(signedInOn, first, then))
  expect(asked).toEqual(expected)
})
