import { beforeEach, expect, test } from 'vitest'
import type { Member } from '@/members'
import { state } from '@/store'
import { newSale, sale } from '../sale/state'
import { addition, changeCart } from '../cart/cart'
import { newLine } from '../cart/newLine'
import { commodityCalculation } from '../cart/price'
import { madeBefore, stillToMake } from './paper'
import { splitCommodityBySku } from '../cart/totals'
import { cart, type CartLine } from '../sale/sale'
import { cartLinesOf } from './heldOrder'

const parameter = (paraValue: string) => ({ paraValue, tempPara: '' })
beforeEach(
  () =>
    void [
      Object.assign(sale, newSale()),
      Object.assign(state, { organizationParameter: {}, parameterPreservation: { SD0028: parameter('2') } }),
    ],
)
const goods = (skuId: number, retailPrice: number, more: Partial<CartLine> = {}) =>
  ({ ...newLine({ productId: skuId, skuId, productName: `商品${skuId}`, retailPrice }), ...more }) as CartLine
/** An order as a back end returns it: without fields of our own, and with nothing in place of empty texts. */
const answered = (lines: CartLine[]) =>
  splitCommodityBySku(lines).map(({ typedPrice: _typed, ...line }) =>
    Object.fromEntries(Object.entries(line).map(([name, value]) => [name, value === '' ? null : value])),
  )

test('a line resumed from hold keeps its price, also for pieces that are added', () => {
  const typed = commodityCalculation([goods(1, 100, { seq: 1, qty: 3, typedPrice: 88.88 })])
  const member = [goods(2, 50, { seq: 2, payamount: 45, payPrice: 45 })]
  const [one, two] = cartLinesOf(answered([...typed, ...member]), null)
  expect([one.payamount, two.payamount, one.batchNo]).toEqual([266.64, 45, ''])
  expect(
    commodityCalculation([
      { ...one, qty: 4 },
      { ...two, qty: 2 },
    ]).map((line) => line.payamount),
  ).toEqual([355.52, 90])
})

test('held lines with other field names keep their goods and promotion, and may have gifts', () => {
  const promotion = { activiteId: 503, activiteTypeId: 3, saleTypeID: 2 }
  const [held] = answered(commodityCalculation([goods(1, 100, { seq: 1, ...promotion, typedPrice: 9.9 })]))
  const { skuId, activiteId, activiteTypeId, saleTypeID, isGifProduct: _unsaid, ...rest } = held
  const told = { ...rest, skuID: skuId, activityId: activiteId, activityTypeId: activiteTypeId, saleTypeId: saleTypeID }
  const [line] = cartLinesOf([told], null)
  expect(line).toMatchObject({ skuId: 1, ...promotion, isGifProduct: true })
  // No field is sent under two names.
  expect(Object.keys(line).filter((name) => name in told && !(name in rest))).toEqual([])
})

test('pieces on hold are added up, and get promotions, if the service writes numbers as texts', () => {
  const [held] = answered(commodityCalculation([goods(1, 100, { seq: 1, qty: 2, barCode: '0071' })]))
  const texts = Object.entries(held).map(([name, value]) => [name, typeof value === 'number' ? `${value}` : value])
  changeCart(() => cartLinesOf([Object.fromEntries(texts)], null))
  addition(cart()[0], 1)
  expect(cart()).toMatchObject([{ skuId: 1, barCode: '0071', qty: 3, payamount: 300 }])
  expect(cart()[0].heldPrice).toBeUndefined()
})

test('a price that was typed as a discount stays after a hold, whoever the member is', () => {
  const [typed, own] = commodityCalculation([
    goods(1, 100, { seq: 1, discount: 0.6 }),
    goods(2, 100, { discount: 0.9 }),
  ])
  state.organizationParameter = { SD0041: '0' }
  const lines = cartLinesOf(answered([typed, own]), { discount: 0.9 } as Member)
  expect(lines.map(({ heldPrice }) => heldPrice)).toEqual([60, undefined])
})

test('a package on hold comes back as one line, apart from single pieces of the same goods', () => {
  const parts = [
    goods(1, 60, { qty: 2, payamount: 100, packageName: '礼盒' }),
    goods(2, 40, { qty: 2, payamount: 60, packageName: '礼盒' }),
  ]
  const set = { ...goods(0, 100, { seq: 1, qty: 2 }), packageId: 9, packageProductCollectionList: parts } as CartLine
  const lines = cartLinesOf(answered([set, commodityCalculation([goods(1, 60, { seq: 2 })])[0]]), null)
  expect(lines.map(({ seq, productName, qty, payamount }) => [seq, productName, qty, payamount])).toEqual([
    [1, '礼盒', 2, 160],
    [2, '商品1', 1, 60],
  ])
  expect(lines[0].packageProductCollectionList).toHaveLength(2)
})

test('the kitchen makes nothing twice, neither after a hold nor for goods sold again in a return', () => {
  const line = (seq: number, qty: number, more = {}) => ({ seq, qty, sourceBillNo: '', ...more })
  const lines = [
    line(1, 3, { placedQty: 1 }),
    line(2, 2, { placedQty: 2 }),
    line(3, 1),
    // One of three sold pieces is returned. The order can only be returned whole, so the other two are sold again.
    line(4, -3, { sourceBillNo: 'XS1' }),
    line(5, 2, { sourceBillNo: 'XS1' }),
    line(6, -1),
  ]
  const rows = lines.map(({ seq, qty }) => ({ seq, qty: String(qty) }))
  expect(stillToMake(rows, madeBefore(lines))).toEqual([
    { seq: 1, qty: 2 },
    { seq: 3, qty: 1 },
  ])
  // The print data of a sold order may have no line numbers.
  const unnumbered = lines.map(({ qty }) => ({ qty: String(qty) }))
  expect(stillToMake(unnumbered, madeBefore(lines))).toEqual([{ qty: 2 }, { qty: 1 }])
  // Other goods are now in the place of those that were made, and haven't been made.
  const [coffee, cake] = [1, 2].map((productId) => ({ productId, qty: 1 }))
  const made = madeBefore([line(1, 1, { ...coffee, qty: '1', placedQty: 1 }), line(2, 1, cake)])
  expect(stillToMake([coffee, cake], made)).toEqual([cake])
  expect(stillToMake([cake, coffee], made)).toHaveLength(2)
})
