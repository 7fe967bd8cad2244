import { beforeEach, expect, test } from 'vitest'
import type { Coupon } from '@/members'
import { state } from '@/store'
import { plain, playBackEnd } from '../../../tests/support/backEnd'
import { storage } from '#test/storage'
import { calculation, collectionData } from '../cart/cart'
import { newLine } from '../cart/newLine'
import { newSale, sale } from '../sale/state'
import { mustBeSound, settleFault } from '../settlement/checks'
import { termsFault } from './coupons'
import { enterExchange } from './exchangeCoupon'

const t = (_key: string, text: string, ...values: unknown[]) =>
  text.replace(/\{(\d)\}/g, (_gap, at) => String(values[Number(at)]))
const coupon = (more: Partial<Coupon>) =>
  ({ couponCode: 'A', couponName: '券', couponTypeid: 1, denomination: 50, couponId: 1, ...more }) as Coupon
const tenth = coupon({ couponCode: 'Z', couponName: '九折券', couponTypeid: 2, denomination: 0.9 })
const sell = (...prices: number[]) =>
  prices.forEach((retailPrice, at) =>
    collectionData(newLine({ productId: at, skuId: at + 1, productName: `商品${at}`, barcode: `${at}`, retailPrice })),
  )

beforeEach(() => {
  Object.assign(sale, newSale())
  Object.assign(state, { organizationParameter: {}, parameterPreservation: {}, POSforCRMParameter: {} })
})

test.each<[string, number[], Partial<Coupon>, string | undefined]>([
  ['a least sum', [39, 21], { expdImited: 1, expdAmount: 300 }, '券：满 300 元可用'],
  ['a least sum that is reached', [200, 100], { expdImited: 1, expdAmount: 300 }, undefined],
  ['goods that are still to come', [], { expdImited: 1, expdAmount: 300 }, undefined],
  ['a least number of pieces', [129], { expdImited: true, expdQty: 2 }, '券：满 2 件可用'],
  ['the sum counts where there are both', [300], { expdAmount: 300, expdQty: 2 }, undefined],
  ['a limit that is switched off', [60], { expdImited: false, expdAmount: 300 }, undefined],
  ['regular prices, which will be higher', [60], { expdAmount: 300, regularSaleEnabled: true }, undefined],
])('a coupon can be used only if its terms are met: %s', (_case, prices, terms, fault) => {
  sell(...prices)
  expect(termsFault([coupon(terms)], t)).toBe(fault)
})

test("a coupon's minimum sum ignores other coupons, and is checked again before payment and order", async () => {
  storage.set('apiUrl', { baseIP: 'https://erp.test' })
  playBackEnd({ 'CrmBillSyncLog/Create': null, 'ProductCombineManagement/GetCombineItemsBySkuIds': {} })
  const fifty = coupon({ expdAmount: 300 })
  sell(33.33, 266.67)
  Object.assign(sale, { memberDiscountCoupon: tenth, membershipCoupon: [fifty] })
  calculation()
  expect([Number(sale.POSMainTableData.payamount), termsFault([tenth, fifty], t)]).toEqual([270, undefined])
  sale.commodityCollectionData = sale.commodityCollectionData.slice(1)
  expect(await settleFault(t)).toBe('券：满 300 元可用')
  await expect(mustBeSound(t)).rejects.toThrow('券：满 300 元可用')
})

test.each<[string, object, boolean]>([
  ['the customer', { cardCode: 'V1' }, true],
  ['another member', { cardCode: 'V2' }, false],
  ['the customer, as a brand knows them', { cardCode: 'V1', platformCode: 'EZR', memberCode: 'B1' }, true],
  ['another member of the brand', { cardCode: 'V1', platformCode: 'EZR', memberCode: 'B2' }, false],
])('an exchange coupon can be used only by its owner: %s', async (_owner, owner, isOwn) => {
  storage.set('apiUrl', { baseIP: 'https://erp.test' })
  playBackEnd({
    'CrmBillSyncLog/Create': null,
    'pos/SearchExchangeCouponCodeDetail': plain({ code: 0, data: { couponCode: 'D1', ...owner } }),
    'pos/OccupyIntegralAndCoupon': plain({ code: 0, resultInfo: { isSuccess: true, respondCode: 'H1' } }),
  })
  Object.assign(state, {
    organizationParameter: { SD0012: '0' },
    POSforCRMParameter: { reuestUrl: 'https://erp.test/pos', MembershipSystem: 1 },
  })
  sale.memberDetail = { cardCode: 'V1', coupons: [], thirdMemberDetail: { cardCode: 'B1', coupons: [] } } as never
  expect(await enterExchange('D1', t)).toBe(isOwn ? undefined : '卡券绑定会员卡号与当前会员卡号不一致')
  expect(sale.fanOrMembersExchangeCoupon?.couponCode).toBe(isOwn ? 'D1' : undefined)
})
