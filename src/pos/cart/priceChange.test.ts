import { beforeEach, expect, test } from 'vitest'
import { state } from '@/store'
import { newSale, sale } from '../sale/state'
import { addition, collectionData } from './cart'
import { newLine } from './newLine'
import { AmountCalculation, discountedPrice, isChangePrice, isPriceTooHigh } from './priceChange'
import { cart, order, type CartLine } from '../sale/sale'

const parameter = (paraValue: string) => ({ paraValue, tempPara: '' })
const t = (_key: string, text: string) => text
const coat = () =>
  newLine({ productId: 1, skuId: 11, productName: '大衣', retailPrice: 1999, npBillNo: 'JG1', npPrice: 1899 })

beforeEach(() => {
  const parameterPreservation = {
    SD0025: parameter('0'),
    SD0026: parameter('0'),
    SD0027: parameter('2'),
    SD0028: parameter('2'),
    SD0030: parameter('2'),
    SD0043: parameter('1'),
  }
  Object.assign(sale, newSale())
  Object.assign(state, {
    organizationParameter: {},
    parameterPreservation,
    POSButtonPermission: { ChangeAmountSales: 1, ChangeDiscountSales: 0 },
  })
})

test.each<[string, object, Partial<CartLine>, string]>([
  ['with either right', {}, {}, ''],
  ['without both', { POSButtonPermission: { ChangeAmountSales: 0, ChangeDiscountSales: 0 } }, {}, '您没有改价权限'],
  ['beside a discount coupon', { memberDiscountCoupon: {} }, {}, '使用了折扣券不允许改折扣'],
  ['where the shop allows none', { parameterPreservation: { SD0030: parameter('0') } }, {}, '此商品不允许改价'],
  ['of regular-price goods', {}, { isPositivePrice: true }, '此商品不允许改价'],
  ['of a gift', {}, { saleTypeID: 2 }, '此商品不允许改价'],
  ["of a sold order's goods", { currentSalesType: 5 }, { sourceBillNo: 'XS1' }, '此商品不允许改价'],
  ['of goods that come back without one', { currentSalesType: 5 }, { sourceBillNo: '0' }, ''],
  ['in a group purchase', { currentSalesType: 8 }, {}, '此商品不允许改价'],
])('typing a price is allowed, or refused with a reason: %s', (_case, change, line, msg) => {
  Object.assign(Object.keys(change).every((key) => key in sale) ? sale : state, change)
  expect(isChangePrice({ ...coat(), ...line }, t)).toEqual({ type: !msg, msg })
})

test("a typed price ends the line's promotion, and applies exactly to pieces added later", () => {
  const line = collectionData({ ...coat(), activiteId: 7, activityName: '满减' })
  AmountCalculation(line, 1888)
  expect(cart()[0]).toMatchObject({
    payPrice: 1888,
    payamount: 1888,
    discount: 0.9445,
    preferentialAmount: 111,
    roundAmount: 0,
    activiteId: 0,
    activityName: '',
    isUpdatePrice: true,
  })
  addition(cart()[0], 2)
  expect(cart()[0]).toMatchObject({ qty: 3, payPrice: 1888, payamount: 5664, isUpdatePrice: false })
  expect(order().payamount).toBe('5664.00')
  expect(discountedPrice(line, 0.85)).toBe(1699.15)
})

test("goods can't be returned above their own price, whatever was typed, unless they have none", () => {
  sale.currentSalesType = 5
  const back = (retailPrice: number) =>
    collectionData({
      ...newLine({ productId: 2, skuId: 21, productName: '足金', retailPrice }),
      discount: 0.8,
      backupsDiscount: 0.8,
      qty: -1,
    })
  AmountCalculation(back(5000), 340)
  expect([3400, 4000, 4001].map((price) => isPriceTooHigh(cart()[0], price))).toEqual([false, false, true])
  expect(isPriceTooHigh(back(0), 9160)).toBe(false)
})

test('a discount is taken off the whole line, not off each rounded piece, if lines cost whole yuan', () => {
  Object.assign(state.parameterPreservation!, { SD0027: parameter('0'), SD0028: parameter('0') })
  const line = collectionData(newLine({ productId: 2, skuId: 21, productName: '毛巾', retailPrice: 15 }))
  addition(line, 9)
  AmountCalculation(cart()[0], discountedPrice(cart()[0], 0.9))
  expect(cart()[0]).toMatchObject({ qty: 10, payamount: 135, discount: 0.9 })
  addition(cart()[0], -9)
  expect(cart()[0]).toMatchObject({ qty: 1, payamount: 14, discount: 0.9 })
})
