import { beforeEach, expect, test, vi } from 'vitest'
import { toast } from '@/platform'
import { state } from '@/store'
import { sale } from '../sale/state'
import { noConnection, playBackEnd, type Replies, type Sent } from '#test/backEnd'
import { addition, calculation, changeCart, collectionData, removeLine, subtraction } from './cart'
import { usual } from '../sale/lineDefaults'
import { handleSpecConfirm, unfilledGroup, withoutPart, totalPrice, type PackageGroup } from '../goods/packages'
import { cart, saleTypes, type CartLine } from '../sale/sale'
import { returnbatchChangeCheckbox } from './batches'
import { findGiftCode, withCodes } from '../goods/giftCodes'
import { findStockFor, shareBatchesAnew } from '../goods/shortage'
import { confirmModifyGift, giftRows, onePieceMore, noteGifts, paidGift, plusSign } from '../goods/gifts'
import { flavorTabs, saveFlavorModification } from './lineNotes'
import { deleteUniqueCode } from './uniqueCodes'
import { chosenNames } from '../stock/properties'

vi.mock('@/platform', async (original) => ({ ...(await original<object>()), toast: vi.fn() }))
const t = (_key: string, text: string) => text
const line = (seq: number, more: Partial<CartLine> = {}): CartLine =>
  ({
    ...usual,
    seq,
    productId: seq,
    skuId: seq,
    productName: `商品${seq}`,
    skuSpecValue: '',
    barCode: String(seq),
    retailPrice: 100,
    memberPrice: 100,
    npPrice: 100,
    saleTypeID: 4,
    employeeId: 1,
    employeeName: '',
    sdPosOrderUniqueDto: [],
    ...more,
  }) as CartLine
const shown = () => cart().map(({ seq, qty, payamount, batchNo }) => [seq, qty, payamount, batchNo])

beforeEach(() => {
  vi.mocked(toast).mockClear()
  sale.currentSalesType = 4
  state.posLogin = { organizationID: 3, shopID: 11, stockID: 21 }
  state.parameterPreservation = { SD0028: { paraValue: '2' }, SD0027: { paraValue: '2' } } as never
  changeCart(() => [])
})
const begin = (...lines: CartLine[]) => {
  changeCart(() => lines)
  calculation()
}

test('pieces of a line can move to other batches, and its gifts stay even if all pieces move', () => {
  begin(line(1, { qty: 3, batchNo: 'A' }), line(2, { saleTypeID: 2, presentFromSeq: 1, giftPerUnit: 1 }))
  returnbatchChangeCheckbox(cart()[0].lineId, [{ batchNo: 'B', selectQty: 1 }])
  expect(shown()).toEqual([
    [1, 2, 200, 'A'],
    [2, 1, 0, ''],
    [3, 1, 100, 'B'],
  ])
  returnbatchChangeCheckbox(cart()[0].lineId, [
    { batchNo: 'B', selectQty: 1 },
    { batchNo: 'C', selectQty: 1 },
  ])
  expect(cart().filter(({ batchNo }) => batchNo === 'A')).toEqual([])
  expect(cart().some(({ seq }) => seq === 1)).toBe(true)
})

test('gifts that come from two batches both stay below their goods', () => {
  const gift = line(2, { qty: 2, batchNo: 'A', saleTypeID: 2, presentFromSeq: 1, giftPerUnit: 1 })
  begin(line(1, { qty: 2 }), gift, line(3))
  returnbatchChangeCheckbox(cart()[1].lineId, [{ batchNo: 'B', selectQty: 1 }])
  expect(cart().map(({ seq, batchNo }) => [seq, batchNo])).toEqual([
    [1, ''],
    [2, 'A'],
    [4, 'B'],
    [3, ''],
  ])
})

test('removing a piece removes its gift, too, and the cashier is told to take the gift back', () => {
  begin(line(1, { qty: 2 }), line(2, { qty: 2, saleTypeID: 2, presentFromSeq: 1, giftPerUnit: 1, productName: '围巾' }))
  subtraction(cart()[0], 1)
  expect(cart().map(({ qty }) => qty)).toEqual([1, 1])
  removeLine(cart()[0])
  expect(cart()).toEqual([])
  expect(vi.mocked(toast).mock.calls).toEqual([['请收回赠品：围巾 × 1'], ['请收回赠品：围巾 × 1']])
})

test("the parts of a split line can't grow beyond the quantity agreed on for a group sale", () => {
  begin(line(1, { qty: 4, agreedQty: 5, batchNo: 'A' }))
  returnbatchChangeCheckbox(cart()[0].lineId, [{ batchNo: 'B', selectQty: 3 }])
  expect(cart().map(({ qty, agreedQty }) => [qty, agreedQty])).toEqual([
    [1, 2],
    [3, 3],
  ])
})

test('goods that a group has agreed on twice share a line, which may grow to both quantities', () => {
  begin()
  for (const agreedQty of [3, 2]) collectionData(line(1, { qty: agreedQty, agreedQty }))
  expect(cart()).toMatchObject([{ qty: 5, agreedQty: 5 }])
})

test('each code, and each dish that is made or changed, belongs to one of the batches', () => {
  const codes = ['X1', 'X2', 'X3', 'X4', 'X5'].map((productUniqueCode) => ({ productUniqueCode }))
  const tin = { qty: 5, batchNo: 'A', sdPosOrderUniqueDto: codes }
  begin(line(1, { ...tin, placedQty: 3 }), line(2, { ...tin, productProperty: '改3,少糖' }))
  for (const { lineId } of cart()) returnbatchChangeCheckbox(lineId, [{ batchNo: 'B', selectQty: 3 }])
  expect(
    cart().map(({ seq, placedQty, productProperty, sdPosOrderUniqueDto }) => [
      ...[seq, placedQty, productProperty],
      sdPosOrderUniqueDto.map(({ productUniqueCode }) => productUniqueCode).join(),
    ]),
  ).toEqual([
    [1, 2, '', 'X1,X2'],
    [2, 0, '改2,少糖', 'X1,X2'],
    [3, 1, '', 'X3,X4,X5'],
    [4, 0, '改1,少糖', 'X3,X4,X5'],
  ])
})

test('the kitchen still has to make each part of a further set', () => {
  Object.assign(state.parameterPreservation!, { SD0040: { paraValue: '1' } })
  const part = line(1, { placedQty: 1, productProperty: '改1,少糖' })
  begin(line(2, { packageId: 5, packageProductCollectionList: [part, part] }))
  addition(cart()[0], 1)
  expect(
    cart().map(({ packageProductCollectionList: parts }) =>
      parts!.map(({ placedQty, productProperty }) => [placedQty, productProperty]),
    ),
  ).toEqual([[1, 1].map((placedQty) => [placedQty, '改1,少糖']), [0, 0].map((placedQty) => [placedQty, '少糖'])])
})

test("deleting a piece's code removes the piece, and the last code removes the line with its gifts", () => {
  const codes = ['X1', 'X2'].map((productUniqueCode) => ({ productUniqueCode }))
  begin(
    line(1, { qty: 2, uniqueMgt: true, sdPosOrderUniqueDto: codes }),
    line(2, { saleTypeID: 2, presentFromSeq: 1 }),
    line(3, { qty: -1, sdPosOrderUniqueDto: [{ productUniqueCode: 'R1' }] }),
  )
  deleteUniqueCode('x1')
  expect(shown()[0]).toEqual([1, 1, 100, ''])
  deleteUniqueCode('R1')
  expect(shown()[2].slice(0, 2)).toEqual([3, -1])
  deleteUniqueCode('X2')
  expect(shown().map(([seq]) => seq)).toEqual([3])
})

const socks = { skuId: 9, productId: 9, skuName: '棉袜', barcode: '9', qty: 2 }
const replies: Replies = {
  'ProductGift/GetGiftRetails': [socks],
  'Price/GetProductInfoByBarcodeSinge': { ...socks, productName: '棉袜', retailPrice: 30, qty: undefined },
  'HubInvPhysicalManagement/QueryInvQty': [{ skuId: 9, invQty: 4 }],
  'SdSoldout/GetPosSoldoutSkuInvQty': [],
}

test('gifts are limited by what the line earns and by the stock, and are removed with its pieces', async () => {
  playBackEnd(replies)
  // One pair of these socks is sold, too.
  begin(line(1, { qty: 2 }), line(2, { skuId: 9 }))
  let rows = await giftRows(cart()[0], '')
  expect(rows[0]).toMatchObject({ qty: 4, selectQty: 0 })
  for (const outcome of ['ok', 'ok', 'ok', '可用库存数量不足']) {
    const next = await plusSign(rows[0], rows, t)
    expect(typeof next === 'string' ? next : 'ok').toBe(outcome)
    if (typeof next !== 'string') rows = [next]
  }
  await confirmModifyGift(cart()[0], rows)
  expect(cart().map(({ skuId, qty, payamount, presentFromSeq }) => [skuId, qty, payamount, presentFromSeq])).toEqual([
    [1, 2, 200, 0],
    [9, 3, 0, 1],
    [9, 1, 100, 0],
  ])
  // What the kitchen makes of them stays as it is.
  const made = { placedQty: 2, productProperty: '加冰' }
  changeCart((lines) => lines.map((other) => (other.presentFromSeq ? { ...other, ...made } : other)))
  await confirmModifyGift(cart()[0], rows)
  expect(cart()[1]).toMatchObject({ qty: 3, ...made })
  subtraction(cart()[0], 1)
  expect(cart()[1]).toMatchObject({ saleTypeID: 2, qty: 2 })
  expect(await plusSign({ ...rows[0], selectQty: 4 }, rows, t)).toBe('不能大于可赠送数量')
})

test('as many gifts are added as were chosen, even if the codes came after the batches', async () => {
  playBackEnd(replies)
  begin(line(1, { qty: 2 }))
  const [row] = await giftRows(cart()[0], '')
  const codes = ['X1', 'X2', 'X3'].map((productUniqueCode) => ({ productUniqueCode }))
  const given = async (count: number) => {
    await confirmModifyGift(cart()[0], [
      withCodes({ ...row, batchNoList: [{ batchNo: 'A', qty: 2 }] }, codes.slice(0, count)),
    ])
    return cart()
      .slice(1)
      .map(({ batchNo, qty, sdPosOrderUniqueDto }) => [batchNo, qty, sdPosOrderUniqueDto.length])
  }
  expect([await given(3), await given(1)]).toEqual([
    [
      ['A', 2, 2],
      ['', 1, 1],
    ],
    [['A', 1, 1]],
  ])
})

test('a cashier who scans a gift is told once that it is free, if one is still to be given', async () => {
  playBackEnd(replies)
  const begun = async (...more: CartLine[]) => {
    begin(line(1, { isGifProduct: true }), ...more)
    await noteGifts(cart()[0])
    return paidGift()?.skuId
  }
  expect(await begun(line(2, { skuId: 9 }))).toBe(9)
  expect(paidGift()).toBeUndefined()
  expect(await begun(line(2))).toBeUndefined()
  const given = { skuId: 9, saleTypeID: saleTypes.gift, presentFromSeq: 1, payamount: 0 }
  expect(await begun(line(2, { ...given, qty: 2 }), line(3, { skuId: 9 }))).toBeUndefined()
  // Another gift is still to be given, but none of these.
  const twoGifts = line(1, { isGifProduct: true, giftsPerUnit: 2, giftSkuIds: [9, 10] })
  begin(twoGifts, line(2, { ...given, giftPerUnit: 1 }), line(3, { skuId: 9 }), line(4, { skuId: 10 }))
  expect([paidGift()?.skuId, paidGift()]).toEqual([10, undefined])
  sale.currentSalesType = saleTypes.goodsBack
  expect(await begun(line(2, { skuId: 9 }))).toBeUndefined()
})

test('a gift that is returned with its goods needs no stock', async () => {
  playBackEnd({ ...replies, 'HubInvPhysicalManagement/QueryInvQty': [{ skuId: 9, invQty: 0 }] })
  begin(line(1, { qty: -1 }))
  const rows = await giftRows(cart()[0], '')
  expect(await plusSign(rows[0], rows, t)).toMatchObject({ selectQty: 1 })
})

test('pieces beyond the stock stay in the cart, and the cashier is warned once', async () => {
  playBackEnd(replies)
  begin(line(9, { qty: 5 }))
  await Promise.all([1, 2].map(() => findStockFor(cart()[0], t)))
  expect(vi.mocked(toast).mock.calls).toEqual([['请注意，销售数量大于可用库存']])
})

test.each([
  ['has', { SD0010: '0' }, 2, []],
  ['lacks', { SD0010: '0' }, 3, [['请注意，销售数量大于可用库存']]],
  ['lacks, where more may be sold', { SD0010: '1' }, 3, []],
])(
  'a growing package warns of missing stock unless more may be sold: parts that the shop %s',
  async (_case, { SD0010 }, qty, words) => {
    playBackEnd(replies)
    state.parameterPreservation = { ...state.parameterPreservation, SD0010: { paraValue: SD0010 } } as never
    const parts = [line(1, { skuId: 9 }), line(2, { skuId: 9 })]
    begin(line(1, { skuId: 0, packageId: 5, qty, packageProductCollectionList: parts }))
    await findStockFor(cart()[0], t)
    expect(vi.mocked(toast).mock.calls).toEqual(words)
  },
)

test("pieces beyond a batch move to the next one at their promotion's price, once that is known", async () => {
  const batches = [
    { batchNo: 'A', availableQty: 2 },
    { batchNo: 'B', availableQty: 9 },
  ]
  const play = (prices: unknown) =>
    playBackEnd({
      'InvBatchExpirationManagement/QueryBatchDto': batches,
      'SalesPromotion/GetActBalance': prices,
    })
  play(noConnection())
  const promotion = { activiteId: 5, activiteTypeId: 1, matchRule: true, payPrice: 70, payamount: 140 }
  begin(line(1, { qty: 2, lotMgt: true, batchNo: 'A', ...promotion }))
  addition(cart()[0], 3)
  await findStockFor(cart()[0], t)
  expect(shown()).toEqual([[1, 2, 140, 'A']])
  play(({ body }: Sent) => body)
  addition(cart()[0], 3)
  await findStockFor(cart()[0], t)
  expect(shown()).toEqual([
    [1, 2, 140, 'A'],
    [2, 3, 210, 'B'],
  ])
})

test('goods that this shop delivers may use several batches, and goods from elsewhere have none', async () => {
  playBackEnd({
    'InvBatchExpirationManagement/QueryBatchDto': [
      { batchNo: 'A', availableQty: 1 },
      { batchNo: 'B', availableQty: 10 },
    ],
  })
  const milk = { lotMgt: true, skuId: 1 }
  begin(line(1, { ...milk, qty: 4, batchNo: 'A', deliveryTypeId: 2 }), line(2, { ...milk, qty: 2, deliveryTypeId: 1 }))
  sale.currentSalesType = saleTypes.delivery
  await shareBatchesAnew()
  expect(cart().map(({ batchNo, qty, deliveryTypeId }) => [batchNo || '', qty, deliveryTypeId])).toEqual([
    ['A', 1, 2],
    ['', 2, 1],
    ['B', 3, 2],
  ])
  sale.currentSalesType = saleTypes.normal
})

test('pieces whose batch other tills have sold move to the next one, except pieces with a code', async () => {
  playBackEnd({ 'InvBatchExpirationManagement/QueryBatchDto': noConnection() })
  const ofBatch = (seq: number, batchNo: string, more = {}) =>
    line(seq, { qty: 2, lotMgt: true, batchNo, skuId: 1, ...more })
  begin(
    ofBatch(1, 'A'),
    ofBatch(2, 'GONE'),
    ofBatch(3, 'A', { sdPosOrderUniqueDto: [{ productUniqueCode: 'R1' }], qty: 1 }),
  )
  await shareBatchesAnew()
  expect(cart().map(({ batchNo }) => batchNo)).toEqual(['A', 'GONE', 'A'])
  playBackEnd({
    'InvBatchExpirationManagement/QueryBatchDto': [
      { batchNo: 'A', availableQty: 2 },
      { batchNo: 'B', availableQty: 9 },
    ],
  })
  await shareBatchesAnew()
  expect(cart().map(({ batchNo, qty }) => [batchNo, qty])).toEqual([
    ['A', 1],
    ['B', 2],
    ['A', 1],
    ['B', 1],
  ])
})

test('a gift takes pieces from its first batch, and then from the next one', () => {
  const batches = [
    { batchNo: 'A', availableQty: 1 },
    { batchNo: 'B', availableQty: 1 },
  ]
  const one = onePieceMore([], batches)!
  const two = onePieceMore(one, batches)!
  expect([one, two, onePieceMore(two, batches)]).toEqual([
    [{ batchNo: 'A', qty: 1 }],
    [
      { batchNo: 'A', qty: 1 },
      { batchNo: 'B', qty: 1 },
    ],
    undefined,
  ])
})

test("a package adds markups to its price, numbers its parts and names the group that isn't filled", () => {
  const offer = (productId: number, packagePGroupId: number) => ({
    productId,
    productName: '',
    pictureUrl: '',
    qty: 0,
    isSoldout: false,
    invQtySoldout: 0,
    packagePGroupId,
  })
  const part = (productId: number, packagePGroupId: number, markup: number) => ({
    productId,
    packagePGroupId,
    markup,
    skuId: productId,
    productName: '',
    barcode: '',
    retailPrice: 1,
    productProperty: '',
  })
  let groups: PackageGroup[] = [
    { id: 1, productLst: [offer(1, 1)], selectProductLst: [] },
    { id: 2, limitQty: 2, productLst: [offer(2, 2)], selectProductLst: [] },
  ]
  groups = handleSpecConfirm(groups, part(1, 1, 1.5))
  groups = handleSpecConfirm(groups, part(2, 2, 2.125))
  expect([unfilledGroup(groups)?.id, groups[1].selectProductLst[0].seq, groups[1].productLst[0].qty]).toEqual([2, 2, 1])
  expect(totalPrice({ price: 10, pgroupLst: groups })).toBe(13.63)
  state.parameterPreservation = { SD0028: { paraValue: '2' }, SD0025: { paraValue: '2' } } as never
  expect(totalPrice({ price: 10, pgroupLst: groups })).toBe(13.62)
  groups = handleSpecConfirm(groups, part(2, 2, 5), 2)
  expect([groups[1].selectProductLst.map(({ seq, markup }) => [seq, markup]), groups[1].productLst[0].qty]).toEqual([
    [[2, 5]],
    1,
  ])
  expect(withoutPart(groups, 2)[1].productLst[0].qty).toBe(0)
})

test('the parts of a package share its price in proportion to their own, exact to the cent', () => {
  begin(
    line(1, {
      skuId: 0,
      packageId: 5,
      retailPrice: 100,
      memberPrice: 100,
      qty: 2,
      packageProductCollectionList: [
        line(1, { retailPrice: 100 }),
        line(2, { retailPrice: 50 }),
        line(3, { retailPrice: 150 }),
      ],
    }),
  )
  const parts = cart()[0].packageProductCollectionList!
  expect(parts.map(({ qty, payamount }) => [qty, payamount])).toEqual([
    [2, 66.67],
    [2, 33.33],
    [2, 100],
  ])
  expect([sale.POSMainTableData.payamount, sale.POSMainTableData.qty].map(Number)).toEqual([200, 6])
})

test("a gift is added only by the piece's own unused code, and not beyond what may be given", async () => {
  const ring = {
    skuId: 9,
    productId: 9,
    productName: '耳钉',
    barcode: '900',
    barcode1: '690',
    retailPrice: 30,
    uniqueMgt: true,
  }
  playBackEnd({
    ...replies,
    'Price/GetProductInfoByBarcodeSinge': ({ fields }: Sent) =>
      fields.barCode === 'X' ? null : fields.barCode === 'O1' ? { ...ring, skuId: 8 } : ring,
  })
  begin(line(1), line(2, { skuId: 9, uniqueMgt: true, sdPosOrderUniqueDto: [{ productUniqueCode: 'N1' }] }))
  let gift = { ...(await giftRows(cart()[0], ''))[0], uniqueMgt: true }
  for (const [code, outcome] of [
    ['X', '条码{0}不存在'],
    ['O1', '请录入当前赠品对应的唯一码'],
    ['900', '请录入当前赠品对应的唯一码'],
    ['690', '请录入当前赠品对应的唯一码'],
    ['n1', '此唯一码已录入，不能重复录入'],
    ['N2', 1],
    ['N2', '此唯一码已录入，不能重复录入'],
    ['N3', 2],
    ['N4', '不能大于可赠送数量'],
  ] as const) {
    const found = await findGiftCode(gift, code, t)
    if (typeof found !== 'string') gift = { ...gift, ...withCodes(gift, [...gift.sdPosOrderUniqueDto, found]) }
    expect([code, typeof found === 'string' ? found : gift.selectQty]).toEqual([code, outcome])
  }
  expect(gift.sdPosOrderUniqueDto).toMatchObject([
    { skuID: 9, productUniqueCode: 'N2', seq: 1, posOrderID: 0 },
    { productUniqueCode: 'N3' },
  ])
})

test("each part of a package gets its own options, even if the options don't name their product", async () => {
  const option = (propertyCode: string) => ({ propertyCode, basPropertyValueList: [] })
  const options: Record<string, object[]> = { 1: [option('ice'), option('sugar')], 2: [option('spice')] }
  playBackEnd({ 'SdQrFood/GetBatchOneProductProperty': ({ fields }: Sent) => options[String(fields.productIds)] })
  const parts = [1, 2].map((productId) => ({ productId, productProperty: '' }))
  const tabs = await flavorTabs(line(1, { packageProductCollectionList: parts as never }))
  expect(tabs.map(({ children }) => children.map(({ propertyCode }) => propertyCode).join())).toEqual([
    'ice,sugar',
    'spice',
  ])
})

test.each([
  { case: 'is changed', was: ['中辣', 1], chosen: '不辣', now: ['改1,不辣', 0] },
  { case: 'is changed after one was taken off', was: ['中辣', 2], chosen: '不辣', now: ['改1,不辣', 0] },
  { case: 'is given up', was: ['中辣', 1], chosen: '', now: ['改1', 0] },
  { case: 'stays', was: ['中辣', 1], chosen: '中辣', now: ['中辣', 1] },
  { case: 'was changed, and stays so', was: ['改,不辣', 1], chosen: '不辣', now: ['改,不辣', 1] },
  {
    case: 'is changed once more before the kitchen hears of it',
    was: ['改,不辣', 0],
    chosen: '微辣',
    now: ['改1,微辣', 0],
  },
  { case: 'is changed before the dish is placed', was: ['中辣', 0], chosen: '不辣', now: ['不辣', 0] },
])('the kitchen is told of a placed dish again only if its wish changes: the wish $case', ({ was, chosen, now }) => {
  const [productProperty, placedQty] = was as [string, number]
  const dish = line(1, { productProperty, placedQty })
  const options = { label: '', children: [{ propertyCode: 'spice' }] as never, selected: { spice: chosen } }
  const wish = (one: CartLine) => [one.productProperty, one.placedQty]
  begin(dish, line(2, { packageId: 5, packageProductCollectionList: [dish, dish] }))
  saveFlavorModification([options], cart()[0])
  saveFlavorModification([{ ...options, prop: 1 }], cart()[1])
  expect([wish(cart()[0]), ...cart()[1].packageProductCollectionList!.map(wish)]).toEqual([now, was, now])
})

test('options with a value of the same name keep the choice that was made for each', async () => {
  const option = (propertyCode: string, ...names: string[]) => ({
    propertyCode,
    propertyName: propertyCode,
    basPropertyValueList: names.map((propertyValueName) => ({
      propertyValueCode: propertyValueName,
      propertyValueName,
    })),
  })
  const options = [option('sugar', '标准', '少糖'), option('ice', '标准', '多冰')]
  playBackEnd({ 'SdQrFood/GetBatchOneProductProperty': options })
  for (const chosen of [
    { ice: '多冰', sugar: '标准' },
    { ice: '标准', sugar: '少糖' },
    { ice: '标准', sugar: '标准' },
  ]) {
    const [{ selected }] = await flavorTabs(line(1, { productProperty: chosenNames(options, chosen).join() }))
    expect(selected).toEqual(chosen)
  }
})
