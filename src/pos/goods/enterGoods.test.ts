import { beforeEach, expect, test } from 'vitest'
import { state } from '@/store'
import { changeCart } from '../cart/cart'
import { newLine } from '../cart/newLine'
import { cart, saleTypes } from '../sale/sale'
import { newSale, sale } from '../sale/state'
import { enterGoods } from './enterGoods'

const t = (_key: string, text: string) => text
const shirt = (skuSpecValue: string) => ({
  productId: 1,
  skuId: skuSpecValue.charCodeAt(0),
  productName: '衬衫',
  skuSpecValue,
  retailPrice: 359,
})
const scan = (size: string) => enterGoods({ goods: shirt(size), isPositivePrice: false }, t)

/** Adds shirts of size M to the cart that are returned for another size. */
function bringBack(qty: number, seller = { employeeId: 0, employeeName: '' }) {
  const line = { ...newLine(shirt('M')), payPrice: 359, payamount: -359 * qty, ...seller }
  changeCart(() => [{ ...line, qty: -qty, seq: 1, sourceBillNo: 'XS1', sourceSeq: 1 }])
}

beforeEach(() => {
  Object.assign(sale, newSale(), { currentSalesType: saleTypes.newSize })
  state.salesman = { id: 7, employeeName: '林晓' } as never
})

test.each([
  [1, 'M', 'L', '先删除误录入的原尺码'],
  // No message about a wrong piece here: a cashier who is told to delete a piece would delete the right one.
  [1, 'L', 'L', '已换好尺码，请结算'],
  [1, 'L', 'M', '已换好尺码，请结算'],
  [2, 'L', 'L', '已换好尺码，请结算'],
  // A broken piece may be exchanged for an identical one.
  [1, 'M', 'M', '已换好尺码，请结算'],
])('in a size exchange of %i × M, a scan of %s is accepted, and then %s is refused', (qty, first, next, refusal) => {
  bringBack(qty)
  expect(scan(first)).toMatchObject({ line: { skuSpecValue: first, qty } })
  expect(scan(next)).toEqual({ refusal })
  expect(cart()).toHaveLength(2)
})

test.each([
  ['whoever has sold the first one', { employeeId: 8, employeeName: '孙悦' }, 8],
  ['whoever sells now, where the order names nobody', undefined, 7],
])('another size given in exchange is credited to %s', (_who, seller, employeeId) => {
  bringBack(1, seller)
  expect(scan('L')).toMatchObject({ line: { payamount: 359, employeeId } })
})
