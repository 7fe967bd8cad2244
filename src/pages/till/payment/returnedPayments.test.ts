import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { checkout } from '@/pos/sale'
import { state } from '@/store'
import ReturnedPayments from './ReturnedPayments.vue'

test('a card that has paid in dollars gets dollars back, less what it pays for new goods', () => {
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
