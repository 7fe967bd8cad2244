import { beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { state } from '@/store'
import { changeCart, collectionData } from '../cart/cart'
import { newLine } from '../cart/newLine'
import { clearSale } from '../members/clearSale'
import { followSale, keepSale } from '../sale/keepSale'
import { openSale } from '../sale/kept'
import { isNextReturned, takesGoodsBack } from '../returns/manualReturn'
import { sellAs } from '../sale/change'
import { saleTypes } from '../sale/sale'
import { newSale, sale } from '../sale/state'
import { restoreSale } from './restoreSale'

const [anna, berta] = [7, 8].map((id) => ({ id, employeeCode: `E${id}`, employeeName: `${id}` }))
const counter = { organizationID: 3, shopID: 11, counterId: 5 }
beforeEach(() => {
  state.posLogin = { ...counter, employeeTypeID: anna.id }
  clearSale()
})

test.each([
  ['the same cashier goes on: the chosen salesperson stays', {}, clearSale, anna],
  ['another cashier has signed in', { employeeTypeID: berta.id }, clearSale, berta],
  ['another cashier deletes its goods', { employeeTypeID: berta.id }, () => changeCart(() => []), berta],
  ['another user, who is no salesperson: somebody is chosen', { employeeTypeID: berta.id }, clearSale, null],
])('a sale that was left open keeps its salesperson, and the next one has its own: %s', (_case, now, end, next) => {
  state.salesman = anna
  collectionData(newLine({ productId: 1, skuId: 11, productName: '上衣', barcode: '6901', retailPrice: 100 }))
  keepSale()
  Object.assign(state, { salesman: null, posLogin: { ...state.posLogin, ...now } })
  restoreSale(next ?? undefined)
  expect(state.salesman).toEqual(anna)
  end()
  expect(state.salesman).toEqual(next)
})

test('the open sale is stored soon after each change, because a killed app has no time for it', async () => {
  const stop = followSale()
  for (const skuId of [11, 12]) {
    collectionData(newLine({ productId: 1, skuId, productName: '上衣', barcode: `${skuId}`, retailPrice: 100 }))
    await vi.waitFor(() => expect(openSale.get()?.sale.commodityCollectionData).toHaveLength(skuId - 10))
  }
  stop()
})

test('after a reload during an exchange the next piece is still sold, and not refunded', async () => {
  sellAs(saleTypes.goodsBack, '无单退换')
  collectionData(newLine({ productId: 1, skuId: 11, productName: '上衣', barcode: '6901', retailPrice: 100 }))
  takesGoodsBack.value = false
  keepSale()
  Object.assign(sale, newSale())
  restoreSale()
  await nextTick()
  expect(isNextReturned()).toBe(false)
  // The next return begins with what comes back.
  sellAs(saleTypes.goodsBack, '无单退换')
  expect(isNextReturned()).toBe(true)
})
