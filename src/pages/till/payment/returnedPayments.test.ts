import { mount } from '@vue/test-utils'
import { expect, onTestFinished, test } from 'vitest'
import { checkout, order } from '@/pos/sale'
import { state } from '@/store'
import AmountSheet from './AmountSheet.vue'
import ReturnedPayments from './ReturnedPayments.vue'
import { outcome } from './returnedPayments'

test('a card that paid in dollars is refunded in dollars, less what it pays for new goods', () => {
  state.currentShopAllCurrency = [
    { id: 1, symbol: '¥' },
    { id: 2, symbol: '$' },
  ] as never
  const card = { ofReturn: true, paymentId: 908, payTypeid: 12, sourceSeq: 1, currencyId: 2, paymentName: '外币卡' }
  const payments = [
    { ...card, amount: -189, payNum: -26.62 },
    { ...card, amount: 49.9, payNum: 7.03 },
  ]
  Object.assign(checkout, { payments })
  expect(mount(ReturnedPayments).text()).toContain('退回外币卡$19.59')
})

test('the total refund leaves out points and coupons, and its cash is shown as one sum', () => {
  state.currentShopAllCurrency = [{ id: 1, symbol: '¥' }] as never
  const back = (payTypeid: number, paymentName: string, amount: number, sourceSeq: number) => ({
    ...{ ofReturn: true, paymentId: payTypeid + 901, payTypeid, sourceSeq, currencyId: 1, paymentName },
    ...{ amount: -amount, payNum: -amount },
  })
  Object.assign(order(), { payamount: -295.82 })
  Object.assign(checkout, {
    payments: [
      back(5, '满 100 减 20', 20, 1),
      back(6, '积分', 15, 2),
      back(0, '现金', 253.6, 3),
      back(0, '现金', 7.22, 7),
    ],
  })
  expect(outcome((_key, text) => text)).toEqual({ text: '退回', amount: 260.82 })
  expect(mount(ReturnedPayments).text()).toMatch(/满 100 减 20.*20\.00.*积分.*15\.00.*现金.*260\.82$/)
})

test('in an exchange, money paid in place of a coupon that no longer applies counts as received', () => {
  state.currentShopAllCurrency = [{ id: 1, symbol: '¥' }] as never
  const of = (payTypeid: number, amount: number) => ({ payTypeid, paymentId: payTypeid + 901, amount, payNum: amount })
  const before = [of(5, -20), of(6, -5), of(6, 5), of(12, -88.5), of(12, 88.5)]
  Object.assign(order(), { payamount: 61.6 })
  Object.assign(checkout, { payments: [...before.map((payment) => ({ ...payment, ofReturn: true })), of(0, 81.6)] })
  expect(outcome((_key, text) => text)).toEqual({ text: '已收齐', amount: 81.6 })
})

test("what the shop has written off is named in the user's language, not as it was sent", () => {
  const back = { ofReturn: true, payTypeid: 0, currencyId: 1 }
  const payments = [
    { ...back, paymentId: 901, paymentName: '现金', amount: -129, payNum: -129 },
    { ...back, paymentId: '', paymentName: 'as sent', amount: -0.3, payNum: -0.3 },
    { ...back, paymentId: '', paymentName: 'as sent', amount: 0.1, payNum: 0.1 },
  ]
  Object.assign(checkout, { payments })
  expect(mount(ReturnedPayments).text()).toMatch(/抹零，不退.*抹零抵付商品/)
})

test('cash that is handed out is called a refund', () => {
  Object.assign(order(), { payamount: -129 })
  Object.assign(checkout, { payments: [] })
  const method = { id: 901, payTypeid: 0, paymentName: '现金', currencyId: 1 }
  const sheet = mount(AmountSheet, { props: { method, currency: { id: 1, symbol: '¥' } } as never })
  onTestFinished(() => sheet.unmount())
  expect(document.body.textContent).toContain('待退款金额¥129.00退款金额¥129.00')
})
