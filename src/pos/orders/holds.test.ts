import { beforeEach, expect, test, vi } from 'vitest'
import { printQueue } from '@/print'
import { state } from '@/store'
import { noConnection, playBackEnd, refused, type Sent } from '../../../tests/support/backEnd'
import { answers } from '../../../tests/support/member'
import { addition, changeCart, collectionData } from '../cart/cart'
import { newLine } from '../cart/newLine'
import { couponDiscount } from '../cart/benefitKinds'
import { hasGivenPrice } from '../cart/price'
import { enterGoods } from '../goods/enterGoods'
import { salesPromotionCalculation } from '../promotions/repricing'
import { checkout } from '../sale/checkout'
import { cart, order, salesman, type CartLine } from '../sale/sale'
import { newSale, sale } from '../sale/state'
import { findAmongHeld, heldOrderFault, heldOrders, hold, OrderCollectionSaleType } from './holds'
import { printAtCounter, printPapers } from './paper'
import { salesOrder } from './salesOrder'

const t = (_key: string, text: string) => text
const parameter = (paraValue: string) => ({ paraValue, tempPara: '' })
beforeEach(() => {
  Object.assign(sale, newSale())
  Object.assign(state, {
    posLogin: { organizationID: 3, shopID: 11, counterId: 111 },
    organizationParameter: {},
    parameterPreservation: { SD0027: parameter('2'), SD0028: parameter('2') },
    POSforCRMParameter: { reuestUrl: 'https://erp.test/pos' },
  })
})

test('an order goes on hold at the price that its goods have without the coupon', async () => {
  const { sent } = playBackEnd({
    'SalesPromotion/GetActBalance': ({ body }: Sent) => ({
      spDellist: (body as { spDellist: CartLine[] }).spDellist.map((line) => ({
        ...line,
        matchRule: true,
        payamount: 80 * couponDiscount(),
      })),
    }),
    'SdPosOrder/GetBillCode': 'XS1',
    'pos/ReleaseByGuId': answers({ isOK: true }),
    'CrmBillSyncLog/Create': null,
    'ProductCombineManagement/GetCombineItemsBySkuIds': {},
    'SdPosCacheorder/Create': 8,
    'SdPosCacheorder/QuestCacheOrderCount': 1,
  })
  sale.memberDetail = { cardCode: 'VIP1', integral: 0, coupons: [] } as never
  sale.memberDiscountCoupon = { couponCode: 'Q9', couponTypeid: 2, discount: 0.9 } as never
  const shirt = { productId: 1, skuId: 11, productName: '上衣', barcode: '6901', retailPrice: 100 }
  collectionData({ ...newLine(shirt), activiteId: 5, activiteTypeId: 1 } as CartLine)
  await salesPromotionCalculation()
  expect(cart()[0].payamount).toBe(72)
  await hold(false, t)
  expect(sent('SdPosCacheorder/Create')).toMatchObject([
    { sdPosOrderInputDto: { payamount: '80.00', detailList: [{ payamount: 80 }] } },
  ])
})

test("a member's price doesn't count as a typed price after the order was on hold", async () => {
  playBackEnd({
    'SdPosCacheorder/Get': {
      id: 8,
      mbCardCode: 'VIP1',
      detailList: [
        {
          ...newLine({ productId: 1, skuId: 11, productName: '上衣', retailPrice: 100 }),
          seq: 1,
          memberPrice: 80,
          payPrice: 80,
          payamount: 80,
        },
      ],
    },
    'pos/searchMember': answers({ cardCode: 'VIP1', integral: 0, coupons: [] }),
    'CrmBillSyncLog/Create': null,
  })
  Object.assign(state, { organizationParameter: { SD0041: '1', SD0012: '0' } })
  await OrderCollectionSaleType({ id: 8 } as never)
  expect(cart()).toMatchObject([{ payamount: 80 }])
  expect(hasGivenPrice(cart()[0])).toBe(false)
})

test("a piece that is added while an order goes on hold is held at its promotion's price", async () => {
  const { sent } = playBackEnd({
    async 'SalesPromotion/GetActBalance'({ body }: Sent) {
      await new Promise((resolve) => setTimeout(resolve, 50))
      const { spDellist } = body as { spDellist: CartLine[] }
      return { spDellist: spDellist.map((line) => ({ ...line, matchRule: true, payamount: 80 })) }
    },
    'SdPosOrder/GetBillCode': 'XS2',
    'ProductCombineManagement/GetCombineItemsBySkuIds': {},
    'SdPosCacheorder/Create': 8,
    'SdPosCacheorder/QuestCacheOrderCount': 1,
  })
  const enter = (skuId: number) => {
    const goods = { productId: skuId, skuId, productName: '上衣', barcode: `690${skuId}`, retailPrice: 100 }
    collectionData({ ...newLine(goods), activiteId: 5, activiteTypeId: 1 } as CartLine)
    return salesPromotionCalculation()
  }
  void enter(11)
  const held = hold(false, t)
  await vi.waitFor(() => expect(sent('SalesPromotion/GetActBalance')).toHaveLength(1))
  void enter(12)
  await held
  expect(sent('SdPosCacheorder/Create')).toMatchObject([
    { sdPosOrderInputDto: { payamount: '160.00', detailList: [{ payamount: 80 }, { payamount: 80 }] } },
  ])
})

test("a piece looked up before its member joined goes on hold at the member's price", async () => {
  const { sent } = playBackEnd({
    async 'AreaVipPriceProject/RedisAreaVipPrice'() {
      await new Promise((resolve) => setTimeout(resolve, 50))
      return [{ skuId: 11, areaVipPrice: 70 }]
    },
    'SdPosOrder/GetBillCode': 'XS3',
    'ProductCombineManagement/GetCombineItemsBySkuIds': {},
    'SdPosCacheorder/Create': 8,
    'SdPosCacheorder/QuestCacheOrderCount': 1,
  })
  Object.assign(state, { organizationParameter: { SD0012: '0', SD0041: '1' } })
  sale.memberDetail = { cardCode: 'VIP1', discount: 0.8, integral: 0, coupons: [] } as never
  const goods = { productId: 1, skuId: 11, productName: '上衣', barcode: '6901', retailPrice: 100 }
  enterGoods({ goods, isPositivePrice: false }, t)
  await hold(false, t)
  expect(sent('SdPosCacheorder/Create')).toMatchObject([{ sdPosOrderInputDto: { payamount: '70.00' } }])
})

test("reserved points that a smaller cart doesn't need are freed when it goes on hold", async () => {
  const { sent } = playBackEnd({
    'pos/ReleaseByGuId': answers({ isOK: true }),
    'CrmBillSyncLog/Create': null,
    'SdPosOrder/GetBillCode': 'XS4',
    'ProductCombineManagement/GetCombineItemsBySkuIds': {},
    'SdPosCacheorder/Create': 8,
    'SdPosCacheorder/QuestCacheOrderCount': 1,
  })
  Object.assign(state, { organizationParameter: { SD0012: '0' } })
  const memberDetail = { cardCode: 'VIP1', integral: 1000, coupons: [] }
  Object.assign(sale, { memberDetail, respondCode: 'H1', heldBenefits: '1000', integralUse: null })
  collectionData(newLine({ productId: 1, skuId: 11, productName: '上衣', barcode: '6901', retailPrice: 5 }))
  await hold(false, t)
  await vi.waitFor(() => expect(sent('pos/ReleaseByGuId')).toMatchObject([{ kRespondCode: 'H1' }]))
  expect(sent('SdPosCacheorder/Create')).toMatchObject([{ sdPosOrderInputDto: { extList: { tmpCheckCode: '' } } }])
})

test("the parts of a set inside a package refer to the set's own line in the order", async () => {
  playBackEnd({
    'ProductCombineManagement/GetCombineItemsBySkuIds': {
      12: [
        { skuId: 13, retailPrice: 60, ratio: 0.6, qty: 1 },
        { skuId: 14, retailPrice: 40, ratio: 0.4, qty: 3 },
      ],
    },
  })
  const goods = (skuId: number) => newLine({ productId: skuId, skuId, productName: '上衣', retailPrice: 100 })
  const packed = [goods(11), { ...goods(12), qty: 2 }] as CartLine[]
  changeCart(() => [
    { ...goods(15), seq: 1 } as CartLine,
    { ...goods(0), seq: 2, packageId: 9, packageProductCollectionList: packed } as CartLine,
  ])
  const { sdPosOrderInputDto, combineList } = await salesOrder()
  const { seq } = sdPosOrderInputDto.detailList.find(({ skuId }) => skuId === 12)!
  expect(seq).toBe(4)
  expect(combineList).toMatchObject([
    { combineSkuId: 12, dtlSeq: seq, skuId: 13, qty: 2 },
    { combineSkuId: 12, dtlSeq: seq, skuId: 14, qty: 6 },
  ])
})

test.each([
  ['nobody knows', 111, noConnection()],
  ["this device doesn't have", 112, [{ templateType: 1, appPrintType: 8 }, { templateType: 0 }]],
])(
  'an order whose kitchen printers %s goes on hold, and its drinks are still to be made',
  async (_, counterId, reply) => {
    Object.assign(state, {
      posLogin: { organizationID: 3, shopID: 11, counterId },
      organizationParameter: { SD0163: '1' },
    })
    const { sent } = playBackEnd({
      'SdPosOrder/GetBillCode': 'XS3',
      'SdCounter/GetCounterPrintList': reply,
      'ProductCombineManagement/GetCombineItemsBySkuIds': {},
      'SdPosCacheorder/Create': 8,
      'SdPosCacheorder/QuestCacheOrderCount': 1,
    })
    collectionData(newLine({ productId: 1, skuId: 11, productName: '拿铁', barcode: '6901', retailPrice: 20 }))
    expect(await hold(true, t)).toBe(true)
    const [{ sdPosOrderInputDto: held }] = sent('SdPosCacheorder/Create') as {
      sdPosOrderInputDto: { detailList: CartLine[] }
    }[]
    expect(held.detailList[0].placedQty ?? 0).toBe(0)
  },
)

test.each([
  [1, false],
  [2, true],
])('a table with 1 dish placed and %i ordered waits for a printer: %s', async (qty, waits) => {
  Object.assign(state, { organizationParameter: { SD0163: '1' } })
  playBackEnd({
    'SdPosOrder/GetBillCode': 'XS3',
    'SdCounter/GetCounterPrintList': noConnection(),
    'ProductCombineManagement/GetCombineItemsBySkuIds': {},
    'SdPosCacheorder/Create': 8,
    'SdPosCacheorder/QuestCacheOrderCount': 1,
  })
  const dish = newLine({ productId: 1, skuId: 11, productName: '鱼香肉丝', barcode: '6901', retailPrice: 20 })
  collectionData({ ...dish, qty, placedQty: 1 })
  expect(await hold(true, t)).toBe(waits)
})

test("coupons of a sale that can't go on hold may be used again", async () => {
  playBackEnd({
    'SdPosOrder/GetBillCode': 'XS4',
    'pos/ReleaseByGuId': answers({ isOK: true }),
    'CrmBillSyncLog/Create': null,
    'ProductCombineManagement/GetCombineItemsBySkuIds': {},
    'SdPosCacheorder/Create': refused('维护中'),
  })
  sale.memberDetail = { cardCode: 'VIP1', integral: 0, coupons: [] } as never
  sale.membershipCoupon = [{ couponCode: 'Q1', couponTypeid: 1, denomination: 20 }] as never
  collectionData(newLine({ productId: 1, skuId: 11, productName: '上衣', barcode: '6901', retailPrice: 100 }))
  await expect(hold(false, t)).rejects.toThrow('维护中')
  expect([sale.membershipCoupon, sale.freedBenefits?.coupons]).toMatchObject([[], [{ couponCode: 'Q1' }]])
})

test('retrying an unanswered hold keeps one order on hold, and the next sale gets its own number', async () => {
  const { sent, replies } = playBackEnd({
    'SdPosOrder/GetBillCode': 'XS5',
    'ProductCombineManagement/GetCombineItemsBySkuIds': {},
    'SdPosCacheorder/Create': noConnection(),
    'SdPosCacheorder/QuestCacheOrder': noConnection(),
    'SdPosCacheorder/QuestCacheOrderCount': 1,
    'SdPosOrder/AppQueryOnDuty': { items: [] },
  })
  collectionData(newLine({ productId: 1, skuId: 11, productName: '上衣', barcode: '6901', retailPrice: 100 }))
  await expect(hold(false, t)).rejects.toThrow('网络连接异常')
  replies['SdPosCacheorder/QuestCacheOrder'] = { items: [{ id: 8, billCode: 'XS5' }], totalCount: 1 }
  replies['SdPosCacheorder/Get'] = { id: 8, billCode: 'XS5', detailList: [] }
  replies['SdPosCacheorder/Create'] = ({ body }: Sent) =>
    (body as { sdPosOrderInputDto: { id?: number } }).sdPosOrderInputDto.id === 8 ? 8 : refused('单号已存在')
  await hold(false, t)
  expect(sent('SdPosCacheorder/Create')).toHaveLength(2)
  expect([cart(), order().billCode]).toEqual([[], ''])
})

test('a failed hold is reported within 25 seconds, even if the look-up of the order hangs, too', async () => {
  vi.useFakeTimers()
  playBackEnd({
    'SdPosOrder/GetBillCode': 'XS8',
    'ProductCombineManagement/GetCombineItemsBySkuIds': {},
    'SdPosCacheorder/Create': noConnection(),
    'SdPosCacheorder/QuestCacheOrder': () => new Promise(() => {}),
  })
  collectionData(newLine({ productId: 1, skuId: 11, productName: '上衣', barcode: '6901', retailPrice: 100 }))
  const failed = vi.fn()
  hold(false, t).catch(failed)
  await vi.advanceTimersByTimeAsync(25_000)
  vi.useRealTimers()
  expect(failed).toHaveBeenCalled()
})

test('an order may still be on hold when a refused try follows an unanswered one', async () => {
  const { replies } = playBackEnd({
    'SdPosOrder/GetBillCode': 'XS6',
    'ProductCombineManagement/GetCombineItemsBySkuIds': {},
    'SdPosCacheorder/Create': noConnection(),
    'SdPosCacheorder/QuestCacheOrder': { items: [], totalCount: 0 },
    'SdPosOrder/AppQueryOnDuty': { items: [] },
  })
  collectionData(newLine({ productId: 1, skuId: 11, productName: '上衣', barcode: '6901', retailPrice: 100 }))
  await expect(hold(false, t)).rejects.toThrow('网络连接异常')
  // The first try reaches a busy back end just before the second one.
  replies['SdPosCacheorder/Create'] = refused('单号已存在')
  await expect(hold(false, t)).rejects.toThrow('单号已存在')
  replies['SdPosCacheorder/QuestCacheOrder'] = { items: [{ id: 8, billCode: 'XS6' }], totalCount: 1 }
  await findAmongHeld()
  expect(sale.sdPosCacheorder).toMatchObject({ id: 8 })
})

const kitchen = {
  'SdCounter/GetCounterPrintList': [
    {
      templateType: 1,
      appPrintType: 8,
      appPrintPort: '10.0.0.1',
      printCount: 1,
      applyAllProduct: true,
      isSettlementPrint: false,
      basShiftPrintTemplateDtlDto: [{ printItemId: 4 }],
    },
  ],
  'ProductCombineManagement/GetCombineItemsBySkuIds': {},
  'SdPosCacheorder/Create': 8,
  'SdPosCacheorder/QuestCacheOrderCount': 1,
}
const tickets = (billCode: string) =>
  [...printQueue.waiting, ...printQueue.printing, ...printQueue.failed].filter((paper) => paper.billCode === billCode)
const wishesOn = ({ paper }: ReturnType<typeof tickets>[number]) =>
  (paper as { lines: { columns?: string[] }[] }).lines.flatMap(({ columns: [first, wish] = [] }) =>
    first === ' ' ? wish : [],
  )

test('an order on hold prints its kitchen ticket, even if settling a sale prints nothing', async () => {
  playBackEnd({ ...kitchen, 'SdPosOrder/GetBillCode': 'XS7' })
  Object.assign(state, { organizationParameter: { SD0163: '1' } })
  vi.stubGlobal('nativeShell', { plugins: { PosPrinterModule: {} } })
  const latte = { productId: 1, productName: '拿铁', barcode: '6901', retailPrice: 20 }
  collectionData(newLine({ ...latte, skuId: 11, skuSpecValue: '热' }))
  collectionData({ ...newLine({ ...latte, skuId: 12, skuSpecValue: '冰' }), productProperty: '少糖' })
  await hold(true, t)
  await vi.waitFor(() => expect(tickets('XS7')).toHaveLength(1))
  // A drink without a wish is still a hot or a cold one.
  for (const columns of [
    [' ', '热'],
    [' ', '冰/少糖'],
  ])
    expect(tickets('XS7')[0].paper).toMatchObject({
      lines: expect.arrayContaining([expect.objectContaining({ columns })]),
    })
})

test('a reprinted kitchen ticket marks each dish as a copy, so nobody makes it twice', async () => {
  playBackEnd({
    ...kitchen,
    'SdPosOrder/GetOrderPrintValue': {
      billCode: 'XS17',
      detailList: [
        { seq: 1, skuId: 11, productName: '拿铁', specValueName: '热', productProperty: '大杯', qty: 2 },
        { seq: 2, skuId: 12, productName: '红茶', specValueName: '冰', qty: 1 },
      ],
    },
  })
  Object.assign(state, { organizationParameter: { SD0163: '1' } })
  vi.stubGlobal('nativeShell', { plugins: { PosPrinterModule: {} } })
  await printAtCounter(17, 'KitchenReceiptData')
  const printed = JSON.stringify(tickets('XS17'))
  for (const words of ['热/补打,大杯', '冰/补打']) expect(printed).toContain(words)
})

test.each([
  ['waits until somebody asks for it', 113, false, ['热', '冰/补打']],
  ['has come out with the sale', 114, true, ['热/补打', '冰/补打']],
])(
  'when the ticket %s, the next one marks as copies what the kitchen has made',
  async (_how, counterId, isSettlementPrint, wishes) => {
    const [printer] = kitchen['SdCounter/GetCounterPrintList']
    const billCode = `XS${counterId}`
    playBackEnd({
      'SdCounter/GetCounterPrintList': [{ ...printer, isSettlementPrint }],
      'SdPosOrder/GetOrderPrintValue': {
        billCode,
        detailList: [
          { seq: 1, skuId: 11, productName: '拿铁', specValueName: '热', qty: 2 },
          { seq: 2, skuId: 12, productName: '红茶', specValueName: '冰', qty: 1 },
        ],
      },
    })
    Object.assign(state, {
      posLogin: { organizationID: 3, shopID: 11, counterId },
      organizationParameter: { SD0163: '1' },
      getInfo: { printTicketEnabled: false },
    })
    vi.stubGlobal('nativeShell', { plugins: { PosPrinterModule: {} } })
    // The tea was placed while the order was on hold.
    await printPapers(counterId, [{ seq: 2, madeQty: 1 }], () => {})
    const before = tickets(billCode).length
    expect(before).toBe(Number(isSettlementPrint))
    await printAtCounter(counterId, 'KitchenReceiptData')
    await printAtCounter(counterId, 'KitchenReceiptData')
    const printed = tickets(billCode).slice(before)
    expect(printed.map(wishesOn)).toEqual([wishes, ['热/补打', '冰/补打']])
  },
)

const [fish, bass] = [
  { skuId: 11, qty: 1, payamount: 77 },
  { skuId: 12, qty: 1, payamount: 88 },
].map((line) => ({
  productId: 1,
  productName: '鱼',
  retailPrice: line.payamount,
  payPrice: line.payamount,
  seq: line.skuId,
  ...line,
}))

test("a colleague's change to an order on hold is neither overwritten nor left unpaid", async () => {
  const { sent, replies } = playBackEnd({
    'SdPosCacheorder/Get': { id: 8, billCode: 'XS8', detailList: [fish] },
    'SdPosCacheorder/QuestCacheOrder': { items: [{ id: 8, billCode: 'XS8' }], totalCount: 1 },
    'SdPosCacheorder/QuestCacheOrderCount': 1,
    'ProductCombineManagement/GetCombineItemsBySkuIds': {},
    'SdPosOrder/GetBillCode': 'XS9',
    'SdPosCacheorder/Create': noConnection(),
  })
  await OrderCollectionSaleType({ id: 8 } as never)
  collectionData(newLine({ productId: 3, skuId: 13, productName: '啤酒', retailPrice: 12 }))
  await expect(hold(false, t)).rejects.toThrow('网络连接异常')
  // This till's own attempt has succeeded after all, and is no change; that of a colleague is one.
  const beer = sent('SdPosCacheorder/Create')[0].sdPosOrderInputDto as object
  replies['SdPosCacheorder/Get'] = { id: 8, ...beer }
  expect(await heldOrderFault(t)).toBeUndefined()
  replies['SdPosCacheorder/Get'] = { id: 8, billCode: 'XS8', detailList: [fish, bass] }
  expect(await heldOrderFault(t)).toContain('刚在别处改过')
  await expect(hold(false, t)).rejects.toThrow('刚在别处改过')
  // The kitchen makes more of it than this till knows, and would get another ticket.
  replies['SdPosCacheorder/Get'] = { id: 8, billCode: 'XS8', detailList: [{ ...fish, placedQty: 1 }] }
  expect(await heldOrderFault(t)).toContain('刚在别处改过')
  expect([sent('SdPosCacheorder/Create').length, cart().length]).toEqual([1, 2])
  // Cash can be handed back. Once a wallet has paid, the cart can't be cleared any more.
  checkout.payments = [{ payTypeid: 0, amount: 89 }] as never
  expect(await heldOrderFault(t)).toContain('刚在别处改过')
  checkout.payments = [{ payTypeid: 3, amount: 89, out_trade_no: 'ZF1' }] as never
  expect(await heldOrderFault(t)).toBeUndefined()
  checkout.payments = []
})

test('an order on hold keeps its salesperson, even if the service writes their number as a text', async () => {
  playBackEnd({
    'SdPosCacheorder/QuestCacheOrder': { items: [{ id: 8, billCode: 'XS8', employeeID: '31' }] },
    'SdPosCacheorder/Get': { id: 8, billCode: 'XS8', detailList: [fish] },
    'EmployeeManagement/GetAllListForSelect': [{ id: 31, employeeName: '王芳' }],
  })
  const [listed] = await heldOrders()
  await OrderCollectionSaleType(listed)
  expect(salesman()).toMatchObject({ id: 31 })
})

test.each([
  ['without a promotion has the one that has begun since', {}, [70]],
  ['with one keeps its price', { activiteId: 5, activiteTypeId: 1, matchRule: true }, [77]],
])('a line that was on hold %s', async (_how, promotion, prices) => {
  playBackEnd({
    'SdPosCacheorder/Get': { id: 8, billCode: 'XS8', detailList: [{ ...fish, ...promotion }] },
    'SalesPromotion/GetActBalance': ({ body }: Sent) => ({
      spDellist: (body as { spDellist: CartLine[] }).spDellist.map((line) => ({
        ...line,
        activiteId: 6,
        activiteTypeId: 1,
        matchRule: true,
        payamount: 70,
      })),
    }),
  })
  Object.assign(state.parameterPreservation!, { SD0058: parameter('3') })
  await OrderCollectionSaleType({ id: 8 } as never)
  await salesPromotionCalculation()
  expect(cart().map(({ payamount }) => payamount)).toEqual(prices)
})

test('a changed wish is marked on one kitchen ticket only, and not for pieces added later', async () => {
  const { sent, replies } = playBackEnd({ ...kitchen, 'SdPosOrder/GetBillCode': 'XS11' })
  Object.assign(state, { organizationParameter: { SD0163: '1' } })
  vi.stubGlobal('nativeShell', { plugins: { PosPrinterModule: {} } })
  const tea = { productId: 1, productName: '奶茶', retailPrice: 20, payPrice: 20, payamount: 20, qty: 1 }
  let detailList: object[] = [
    { ...tea, skuId: 11, seq: 1, productProperty: '改,少糖' },
    { ...tea, skuId: 12, seq: 2, productProperty: '改' },
    { ...tea, skuId: 13, seq: 3, productProperty: '改,去冰', packageId: 5, packageSeq: 3, packageName: '双人餐' },
  ]
  replies['SdPosCacheorder/Get'] = () => ({ id: 8, billCode: 'XS10', detailList })
  const holdAgain = async (placesOrder: boolean) => {
    await OrderCollectionSaleType({ id: 8 } as never)
    for (const line of cart()) addition(line, 1)
    await hold(placesOrder, t)
    const { sdPosOrderInputDto: held } = sent('SdPosCacheorder/Create').at(-1) as {
      sdPosOrderInputDto: { detailList: CartLine[] }
    }
    detailList = held.detailList
    return held.detailList.map(({ productProperty }) => productProperty)
  }
  const printed = () => tickets('XS10').map(wishesOn)
  // The wish counts as changed until the kitchen has a ticket with it.
  expect(await holdAgain(false)).toEqual(['改,少糖', '改', '改,去冰'])
  expect(await holdAgain(true)).toEqual(['少糖', '', '去冰'])
  await vi.waitFor(() => expect(printed()).toEqual([['改,少糖', '改', '改,去冰']]))
  await holdAgain(true)
  await vi.waitFor(() => expect(printed()).toContainEqual(['少糖', '去冰']))
})
