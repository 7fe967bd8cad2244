import { beforeEach, expect, test } from 'vitest'
import { playBackEnd, type Sent } from '#test/backEnd'
import { state } from '@/store'
import { atCounter, newSale, sale } from '../sale/state'
import { changeCart } from '../cart/cart'
import { claim } from '../goods/claimStock'
import { usual } from '../sale/lineDefaults'
import { payable } from '../payment/money'
import { cart, type CartLine } from '../sale/sale'
import { cloudQty, cloudStock } from './cloudStock'
import { chosenConsignee, deliverTo, newConsignee } from './consignee'
import { changeDelivery, comesFrom, deliveryFault, deliveryLines, fromOthers, isCovered, coverShortages } from './lines'

const t = (_key: string, text: string) => text
const line = (seq: number, more: Partial<CartLine> = {}) =>
  ({
    ...usual,
    seq,
    productId: 1,
    skuId: 1,
    productName: '冲锋衣',
    skuSpecValue: 'M',
    barCode: '1',
    retailPrice: 100,
    memberPrice: 100,
    npPrice: 100,
    payamount: 100,
    saleTypeID: 52,
    employeeId: 1,
    employeeName: '',
    sdPosOrderUniqueDto: [],
    ...more,
  }) as CartLine
const sources = () => cart().map(({ deliveryTypeId, batchNo }) => [deliveryTypeId, batchNo])
/** A display piece of this shop, of which its batch and its code were scanned. */
const display = { deliveryTypeId: 2, batchNo: 'A', batchNoQty: 1, sdPosOrderUniqueDto: [{ productUniqueCode: 'SN1' }] }

beforeEach(() => {
  Object.assign(sale, newSale(), { currentSalesType: 52 })
  Object.assign(state, {
    posLogin: { organizationID: 3, shopID: 11, stockID: 21 },
    organizationParameter: {},
    parameterPreservation: {},
  })
  Object.assign(atCounter, { cloudStorageScheme: { tacticId: 6, ouId: 3, shopId: 11 } })
  changeCart(() => [])
})

/** This shop has one piece, all others have five, and the pick-up shop has the given number. */
const play = (atPickUp: number, batches: object[] = []) =>
  playBackEnd({
    'HubInvPhysicalManagement/QueryInvQty': [{ skuId: 1, invQty: 1 }],
    'HubInvPhysicalManagement/CloudStockDate': { cloudStockProductDateList: [{ skuId: 1, qty: 5 }] },
    'HubInvPhysicalManagement/CloudStockDtlDate': ({ fields }: Sent) => ({
      cloudStockProductDateList: String(fields.stockIds) === '23' ? [{ skuId: 1, qty: atPickUp }] : [],
    }),
    'InvBatchExpirationManagement/QueryBatchDto': batches,
  })

test.each([
  ['this shop has it', { available: 1 }, { qty: 0 }, { shares: [{ batchNo: '', qty: 1 }] }],
  ['others have it', { available: 0 }, { qty: 1 }, { shares: [{ ...fromOthers, qty: 1 }] }],
  ['its batches have run out', { batches: [] }, { qty: 1 }, { shares: [{ ...fromOthers, qty: 1 }] }],
  ['the customer fetches it elsewhere', { available: 9 }, { isPickUp: true, qty: 0 }, { refusal: '当前商品库存不足' }],
  ['nobody has it', { available: 0 }, {}, { refusal: '云仓中不存在此商品' }],
])('a piece for delivery is added only if it is in stock where it comes from: %s', (_case, here, cloud, claimed) => {
  expect(
    claim(
      { goods: line(1) as never, isPositivePrice: false, ...(here as object), cloud: { isPickUp: false, ...cloud } },
      1,
      t,
    ),
  ).toMatchObject(claimed)
})

test('a SKU made of parts has only as much stock as its scarcest part', () => {
  expect(
    cloudQty(
      [
        { skuId: 8, soureSkuId: 1, qty: 4 },
        { skuId: 9, soureSkuId: 1, qty: 2 },
        { skuId: 2, qty: 1 },
      ],
      1,
    ),
  ).toBe(2)
})

test("stock rows that don't name their article belong to the one that was asked about", async () => {
  playBackEnd({
    'HubInvPhysicalManagement/CloudStockDate': ({ fields }: Sent) => ({
      cloudStockProductDateList: (fields.cloudProductList as { skuId: number }[]).map(({ skuId }) => ({ qty: skuId })),
    }),
  })
  const rows = await cloudStock([3, 5].map((skuId) => ({ productId: 1, skuId })))
  expect([3, 5].map((skuId) => cloudQty(rows, skuId))).toEqual([3, 5])
})

test('a pick-up shop must have all pieces of all lines, whatever the other shops have', async () => {
  changeCart(() => [line(1, { qty: 3, deliveryTypeId: 1 }), line(2, { qty: 2, lotMgt: true })])
  play(4)
  expect(await isCovered(23)).toBe(false)
  expect(await deliveryFault(t, 23)).toBe('当前自提店铺库存不足')
  play(5)
  expect(await deliveryFault(t, 23)).toBeUndefined()
})

test.each<[string, Partial<CartLine>, string | undefined]>([
  ['more pieces than this shop has', { qty: 2 }, '当前商品库存不足：冲锋衣 M'],
  ['more pieces than the others have', { qty: 6, ...fromOthers }, '当前商品库存不足：冲锋衣 M'],
  ['a piece of no batch', { lotMgt: true }, '请选择批次'],
  ['what is there', { qty: 5, ...fromOthers }, undefined],
])('a parcel can only have pieces that are in stock, with their batch: %s', async (_case, more, fault) => {
  changeCart(() => [line(1, more)])
  play(0)
  expect(await deliveryFault(t, 0)).toBe(fault)
})

test("pieces that this shop lacks come from other shops, and can't move to a batch without free pieces", async () => {
  play(0, [{ batchNo: 'A', availableQty: 1 }])
  changeCart(() => [line(1, { lotMgt: true, batchNo: 'A' }), line(2, { lotMgt: true, batchNo: 'A' })])
  coverShortages(new Map([[1, { soreInventory: 1, cloudWarehouseInventory: 5 }]]))
  expect(sources()).toEqual([
    [2, 'A'],
    [1, ''],
  ])
  expect(await changeDelivery(deliveryLines()[1], comesFrom.here, t)).toBe('批次可用库存不足')
  expect(sources()).toEqual([
    [2, 'A'],
    [1, ''],
  ])
})

test.each<[string, () => unknown]>([
  ['全渠道 is chosen', () => changeDelivery(deliveryLines()[0], comesFrom.cloud, t)],
  ['this shop has none left', () => coverShortages(new Map([[1, { soreInventory: 0, cloudWarehouseInventory: 5 }]]))],
  ['another shop is chosen for pick-up', () => deliverTo({ ...newConsignee(), delivery: 2, selfStock: 23 })],
])('goods delivered from elsewhere lose the batch and code of this shop: %s', async (_case, leave) => {
  changeCart(() => [line(1, display)])
  await leave()
  expect(cart()).toMatchObject([fromOthers])
})

test('with pick-up elsewhere, the parts of a package come from there, and its services stay here', () => {
  const parts = [line(1, display), line(2, { isServiceCategory: true })]
  changeCart(() => [line(1, { packageId: 4, packageProductCollectionList: parts }), line(2, display)])
  deliverTo({ ...newConsignee(), selfStock: 23 })
  expect(cart()[0].packageProductCollectionList).toEqual(parts)
  deliverTo({ ...newConsignee(), delivery: 2, selfStock: 23 })
  expect(cart()).toMatchObject([
    { deliveryTypeId: 2, packageProductCollectionList: [fromOthers, { deliveryTypeId: 2 }] },
    fromOthers,
  ])
})

test('a parcel has postage and no pick-up shop, and a pick-up has a shop and no postage', () => {
  changeCart(() => [line(1)])
  const consignee = {
    ...newConsignee(),
    id: 7,
    contactPerson: '王芳',
    mobile: '139',
    phone: '0571',
    posTage: '12.5',
    selfShop: 13,
    selfStock: 23,
    selfShopName: '滨江店',
  }
  deliverTo(consignee)
  expect(payable()).toBe(112.5)
  expect(sale.sdPosCacheorderConsignees).toMatchObject({
    addressId: 7,
    consignee: '王芳',
    consigneeMobile: '139',
    consigneePhone: '0571',
    delivery: 1,
    posTage: 12.5,
    selfStock: '',
  })
  deliverTo({ ...consignee, delivery: 2 })
  expect(payable()).toBe(100)
  expect(chosenConsignee()).toMatchObject({
    id: 7,
    contactPerson: '王芳',
    delivery: 2,
    posTage: 0,
    selfStock: 23,
    selfShopName: '滨江店',
  })
})
