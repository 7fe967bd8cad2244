import { beforeEach, expect, test, vi } from 'vitest'
import { GET_SYSTEM_PARAMS } from '@/api'
import type { Member } from '@/members'
import { state } from '@/store'
import { playBackEnd, type Sent } from '#test/backEnd'
import { newSale, sale } from './sale/state'
import { selectsalesman } from './cart/lineNotes'
import { addition, changeCart, changeSalesman, collectionData, removeLine, subtraction } from './cart/cart'
import { enterGoods } from './goods/enterGoods'
import type { FoundGoods } from './goods/findGoods'
import { addPackage } from './goods/packages'
import { newLine } from './cart/newLine'
import { type Goods } from './stock/listedGoods'
import { sizesText } from './goods/otherSizes'
import { inBase, inCurrency } from './payment/convert'
import { changeAmount, returnCollectionAmount, returnOtherPayAmount, toBePaidAmount } from './payment/money'
import { checkout } from './sale/checkout'
import type { Currency, PaymentMethod } from './sale/payment'
import { DigitalTypeParameters, ParameterHandle, ReturnParameterValue } from './counter/parameters'
import { withMemberPrice } from './cart/memberPrice'
import { AmountCalculation } from './cart/priceChange'
import { commodityCalculation, priced } from './cart/price'
import { clearSale } from './members/clearSale'
import { cart, order, type CartLine, type Employee } from './sale/sale'
import { splitCommodityBySku } from './cart/totals'

const parameter = (paraValue: string, more = {}) => ({
  paraValue,
  tempPara: '',
  effectivestart: '',
  effectiveend: '',
  ...more,
})
const shirt: Goods = { productId: 1, skuId: 11, productName: '上衣', barcode: '6901', retailPrice: 100 }
const hat: Goods = { productId: 2, skuId: 22, productName: '帽子', barcode: '6902', retailPrice: 19.9 }
const put = (goods: Goods, change: Partial<CartLine> = {}) =>
  collectionData({ ...newLine(goods), ...change } as CartLine)
const quantities = () => cart().map((line) => [line.seq, line.skuId, line.qty])
const t = (_key: string, text: string) => text

beforeEach(() => {
  Object.assign(sale, newSale())
  Object.assign(state, {
    organizationParameter: {},
    parameterPreservation: {
      SD0025: parameter('0'),
      SD0026: parameter('0'),
      SD0027: parameter('2'),
      SD0028: parameter('2'),
      SD0043: parameter('1'),
    },
  })
  checkout.payments = []
})

test('the temporary value of a parameter applies only within its period', () => {
  const [start, end] = [-1000, 60_000].map((offset) => new Date(Date.now() + offset).toISOString())
  state.parameterPreservation = {
    SD0010: parameter('1', { tempPara: '0', effectivestart: start, effectiveend: end }),
    SD0011: parameter('1', { tempPara: '0', effectiveend: start }),
    SD0020: parameter('1', { effectivestart: start }),
  } as never
  expect(
    (['SD0010', 'SD0011', 'SD0020', 'SD0042'] as const).map((code) => [
      ParameterHandle(code),
      DigitalTypeParameters(code),
      ReturnParameterValue(code),
    ]),
  ).toEqual([
    [false, 0, '0'],
    [true, 1, '1'],
    [true, 1, '1'],
    [false, 0, ''],
  ])
})

test('the temporary value of a parameter also ends on older iPhones, whose dates need a "T"', () => {
  vi.spyOn(Date, 'parse').mockReturnValue(NaN)
  const over = { tempPara: '0', effectiveend: '2020-12-31 23:59:59' }
  state.parameterPreservation = { SD0010: parameter('1', over), SD0011: parameter('1', { tempPara: '0' }) } as never
  const values = [ParameterHandle('SD0010'), ParameterHandle('SD0011')]
  vi.restoreAllMocks()
  expect(values).toEqual([true, false])
})

test("a parameter without a value counts as unset, so orders on hold don't end after 0 days", () => {
  state.parameterPreservation = { SD0018: { paraValue: null } } as never
  expect(ReturnParameterValue('SD0018')).toBe('')
})

test("a parameter that the shop leaves empty takes its organisation's value", () => {
  state.organizationParameter = { SD0070: '2', SD0071: '1', SD0075: '0' }
  state.parameterPreservation = { SD0070: parameter(''), SD0071: parameter('0') } as never
  expect([DigitalTypeParameters('SD0070'), DigitalTypeParameters('SD0071')]).toEqual([2, 0])
  // With any other value no till checks whether a piece was sold before.
  expect(ReturnParameterValue('SD0075')).toBe('')
})

test('the till reads from its organisation how expired coupons and too many points are treated', async () => {
  const set = ['SD0173', 'SD0195'].map((paraCode) => ({ paraCode, paraValue: '1' }))
  playBackEnd({
    'BasParaConfig/GetParasByCodes': ({ fields }: Sent) =>
      set.filter(({ paraCode }) => (fields.paraCodes as string[]).includes(paraCode)),
  })
  state.organizationParameter = await GET_SYSTEM_PARAMS()
  expect([DigitalTypeParameters('SD0173'), DigitalTypeParameters('SD0195')]).toEqual([1, 1])
})

test.each([{ productUrl: 'https://erp.test/a.png' }, { img: 'https://erp.test/a.png', productUrl: null }])(
  'a line shows the picture that its goods have: %j',
  (picture) => {
    expect(newLine({ ...shirt, ...picture } as Goods).img).toBe('https://erp.test/a.png')
  },
)

test('returned goods are rounded as they were when they were sold', () => {
  sale.returnGoodsDatas = { extInfo: { roundStyle: 1, interStyle: 0 } } as never
  expect(DigitalTypeParameters('SD0025')).toBe(0)
  sale.currentSalesType = 5
  expect([DigitalTypeParameters('SD0025'), DigitalTypeParameters('SD0026')]).toEqual([1, 0])
})

test.each<[string, Partial<CartLine>, boolean, number]>([
  ['the retail price', { qty: 3 }, false, 300],
  ['the plan price goes before the member price', { npBillNo: 'JG1', npPrice: 80, memberPrice: 70 }, true, 80],
  ['the member price, for members', { memberPrice: 70 }, true, 70],
  ['and for nobody else', { memberPrice: 70 }, false, 100],
  ['all discounts together', { qty: 2, discount: 0.9, couponDiscount: 0.5 }, false, 90],
  ['regular-price goods take none', { isPositivePrice: true, npBillNo: 'JG1', npPrice: 80, discount: 0.5 }, true, 100],
  ['a gift is free', { saleTypeID: 2 }, false, 0],
  ['what a promotion has priced stays', { activiteId: 7, matchRule: true, payamount: 55 }, false, 55],
  ['what comes back is worth what it cost', { qty: -1, sourceBillNo: 'XS1', payamount: -60 }, false, -60],
])('the price of a line: %s', (_case, change, paysMemberPrice, amount) => {
  const line = { ...newLine(shirt), ...change } as CartLine
  expect(priced(line, { paysMemberPrice, round: (value) => Number(value.toFixed(2)) }).payamount).toBe(amount)
})

test("equal goods share a line, goods at another price don't, and the totals follow", () => {
  put(shirt)
  put(hat)
  expect(put(shirt).qty).toBe(2)
  put(shirt, { discount: 0.5 })
  expect(quantities()).toEqual([
    [1, 11, 2],
    [2, 22, 1],
    [3, 11, 1],
  ])
  expect(order()).toMatchObject({ qty: 4, totalAmount: '319.90', payamount: '269.90', preferentialAmount: '50.00' })
  changeSalesman({ id: 8, employeeCode: 'E8', employeeName: '孙悦' })
  expect(cart().map((line) => line.employeeId)).toEqual([8, 8, 8])
})

test('removing a line removes its gifts, and a new line never gets a number already in use', () => {
  const main = put(shirt)
  put(hat, { saleTypeID: 2, presentFromSeq: main.seq })
  put(hat)
  removeLine(cart()[1])
  expect(quantities()).toEqual([
    [1, 11, 1],
    [3, 22, 1],
  ])
  sale.commodityCollectionData = [...cart()].reverse()
  expect(put(shirt, { discount: 0.5 }).seq).toBe(2)
  put(hat, { saleTypeID: 2, presentFromSeq: main.seq })
  removeLine(main)
  expect(cart().map((line) => line.seq)).toEqual([3, 2])
})

test.each([
  ['gets the credit for a piece', (other: Employee) => selectsalesman(cart()[1].lineId, other)],
  ['has sold the last line left', (other: Employee) => removeLine(cart()[1], [other])],
])('a colleague who %s is the salesperson for the rest of this order only', (_how, work) => {
  const [seller, other] = [8, 9].map((id) => ({ id, employeeCode: `E${id}`, employeeName: '孙悦' }))
  state.salesman = seller
  put(shirt, { employeeId: other.id })
  put(hat)
  work(other)
  expect(state.salesman).toEqual(other)
  expect(cart().at(-1)!.employeeId).toBe(other.id)
  clearSale()
  expect(state.salesman).toEqual(seller)
})

test('the last line left decides the salesperson, who takes over returned lines only with SD0205', () => {
  const [seller, other] = [
    { id: 8, employeeCode: 'E8', employeeName: '孙悦' },
    { id: 9, employeeCode: 'E9', employeeName: '周宁' },
  ]
  changeSalesman(seller)
  const first = put(shirt)
  changeCart((lines) => [
    ...lines,
    { ...first, seq: 2, qty: -1, sourceBillNo: 'XS1' },
    { ...first, seq: 3, employeeId: 9 },
    { ...first, seq: 4 },
    { ...first, seq: 5 },
  ])
  removeLine(cart()[4], [seller, other])
  expect(state.salesman).toEqual(seller)
  removeLine(cart()[3], [seller, other])
  expect(state.salesman).toEqual(other)
  // A colleague has sold the returned goods, but sells nothing now.
  changeCart((lines) => [...lines, { ...first, seq: 4 }, { ...first, seq: 5, qty: -1, sourceBillNo: 'XS1' }])
  changeSalesman(other)
  removeLine(cart()[3], [seller, other])
  expect(state.salesman).toEqual(other)
  changeCart((lines) => lines.slice(0, 3))
  const sellers = () => cart().map((line) => line.employeeId)
  changeSalesman(other)
  expect(sellers()).toEqual([9, 8, 9])
  state.parameterPreservation = { ...state.parameterPreservation, SD0205: parameter('1') } as never
  changeSalesman(other)
  expect(sellers()).toEqual([9, 9, 9])
})

test("goods in the cart can't be changed while their order is under way", () => {
  const line = put(shirt, { qty: 2 })
  checkout.order = { stage: 'unanswered' } as never
  addition(line, 1)
  subtraction(line, 1)
  removeLine(line)
  checkout.order = undefined
  expect(quantities()).toEqual([[1, 11, 2]])
})

test("a line can't drop below one piece, and a returned line counts downwards", () => {
  subtraction(put(shirt), 1)
  addition(cart()[0], 4)
  subtraction(cart()[0], 2)
  expect(cart()[0].qty).toBe(3)
  subtraction(put(hat, { qty: -2 }), 1)
  expect(cart()[1].qty).toBe(-3)
})

test('with a line for each piece, only returned pieces and those agreed with a group share a line', () => {
  state.parameterPreservation = { ...state.parameterPreservation, SD0040: parameter('1') } as never
  addition(put(shirt, { qty: 4, agreedQty: 5 }), 1)
  addition(put(hat, { qty: -3 }), 1)
  // Like typing 2 in place of 3 returned pieces.
  subtraction(put(hat, { qty: -3 }), -1)
  addition(put(hat), 1)
  expect(quantities().map(([, , qty]) => qty)).toEqual([5, -2, -2, 1, 1])
})

test('a typed price applies to pieces added to its line, to no other line, and for every member', () => {
  const member = { cardCode: 'V1' } as Member
  const prices = { cardCode: 'V1', rows: new Map([[11, { skuId: 11, areaVipPrice: 95 }]]) }
  AmountCalculation(put(shirt), 80)
  addition(cart()[0], 1)
  changeCart((lines) => commodityCalculation(lines.map((line) => withMemberPrice(line, member, prices))))
  put(shirt, { memberPrice: 95 })
  expect(cart().map(({ qty, payamount, discount }) => [qty, payamount, discount])).toEqual([
    [2, 160, 0.8],
    [1, 100, 1],
  ])
})

test("a member's discount applies to single goods, but not to packages", () => {
  state.organizationParameter = { SD0041: '0' }
  const lines = [put(shirt), put(hat, { packageId: 4 })]
  const forGold = lines.map((line) => withMemberPrice(line, { cardCode: 'V1', discount: 0.8 } as Member))
  expect(commodityCalculation(forGold).map(({ payamount }) => payamount)).toEqual([80, 19.9])
})

test("another size given in exchange must be in the shop's stock", () => {
  sale.currentSalesType = 19
  put(shirt, { qty: -1, sourceBillNo: 'XS1' })
  const found: FoundGoods = { goods: { ...shirt, skuId: 12 }, available: 0, isPositivePrice: false }
  expect(enterGoods(found, t)).toMatchObject({ lacksStock: true })
  const batches = [
    { skuId: 12, batchNo: 'A', availableQty: 0 },
    { skuId: 12, batchNo: 'B', availableQty: 1 },
  ]
  expect(enterGoods({ ...found, available: undefined, batches }, t)).toMatchObject({ line: { batchNo: 'B', qty: 1 } })
})

test('the last piece is sold only once in two fast scans, and so is a piece with a code of its own', () => {
  const found: FoundGoods = { goods: shirt, available: 1, isPositivePrice: false }
  expect(enterGoods(found, t)).toMatchObject({ line: { qty: 1 } })
  expect(enterGoods(found, t)).toEqual({ refusal: '可用库存数量不足', lacksStock: true })
  expect(enterGoods({ ...found, mayBeShort: true }, t)).toMatchObject({
    line: { qty: 2 },
    warning: '请注意，销售数量大于可用库存',
  })
  const ring: FoundGoods = {
    goods: { ...hat, uniqueMgt: true, productUniqueCode: 'R1' },
    available: 5,
    isPositivePrice: false,
  }
  enterGoods(ring, t)
  expect(enterGoods({ ...ring, goods: { ...ring.goods, productUniqueCode: 'r1' } }, t)).toEqual({
    refusal: '此唯一码已录入，不能重复录入',
  })
})

test('batches are sold in order, each until it is used up', () => {
  const milk: FoundGoods = {
    goods: { ...hat, lotMgt: true },
    batches: [
      { skuId: hat.skuId, batchNo: 'A', availableQty: 1 },
      { skuId: hat.skuId, batchNo: 'B', availableQty: 1 },
    ],
    isPositivePrice: false,
  }
  // Other goods with the same batch number.
  put(shirt, { batchNo: 'A' })
  expect([1, 2, 3].map(() => enterGoods(milk, t))).toMatchObject([
    { line: { batchNo: 'A' } },
    { line: { batchNo: 'B' } },
    { refusal: '批次可用库存不足' },
  ])
  // Returned goods get a batch even if the screen has passed none.
  changeCart(() => [])
  sale.currentSalesType = 5
  expect(enterGoods(milk, t, { batchNo: '' })).toMatchObject({ line: { qty: -1, batchNo: 'A' } })
})

test('an order lists a package as its parts, which stay unchanged in the cart', () => {
  const parts = [newLine(shirt), newLine(hat)]
  const set = { ...newLine(shirt), seq: 4, packageId: 9, packageProductCollectionList: parts } as CartLine
  expect(splitCommodityBySku([set]).map((line) => [line.seq, line.packageSeq])).toEqual([
    [5, 4],
    [6, 4],
  ])
  expect(parts.map((part) => part.seq)).toEqual([0, 0])
  expect(splitCommodityBySku([set], false)).toEqual([])
})

test.each([
  ['that comes back', { takesGoodsInstead: false }, false],
  ['in exchange', { takesGoodsInstead: true }, true],
])('in a return without an order, a package %s can be added (%j): %s', async (_case, side, isIn) => {
  Object.assign(sale, { currentSalesType: 5, ...side })
  state.salesman = { id: 1 } as Employee
  const pack = { id: 9, packageCode: 'TC', packageName: '套餐', price: 25, pgroupLst: [] }
  expect(await addPackage(pack, t)).toBe(isIn)
  expect(cart()).toHaveLength(isIn ? 1 : 0)
})

test('other sizes in stock are listed by colour', () => {
  const row = (color: string, sizeName: string, qty: number) => ({ colorId: 1, color, sizeName, qty })
  expect(sizesText([row('红', 'S', 2), row('蓝', '', 1), row('红', 'M', 0), row('白', 'L', 0), row('', 'L', 3)])).toBe(
    '红（S/2）、蓝（空/1）',
  )
})

const yuan: Currency = { id: 1, currencyCode: 'CNY', currencyName: '人民币', symbol: '￥', faceValues: [1, 0.5] }
const dollar: Currency = {
  id: 2,
  currencyCode: 'USD',
  currencyName: '美元',
  symbol: '$',
  fixExrateValue: 7.1,
  exrateModeValue: '*',
}
const method = (id: number, payTypeid: number, currency = yuan): PaymentMethod => ({
  id,
  payTypeid,
  paymentCode: '',
  paymentName: '',
  currencyId: currency.id,
  currencyName: '',
})

test.each([
  [100, dollar, 14.09],
  [-100, dollar, -14.09],
  [100, { ...dollar, fixExrateValue: 0.5, exrateModeValue: '/' }, 50],
])('%s is converted to another currency, and paying that amount settles everything', (base, currency, amount) => {
  expect(inCurrency(base, currency)).toBe(amount)
  if (base > 0) expect(inBase(amount, base, currency)).toBe(base)
})

test('cash gives change, a card takes no more than is due, and a new amount replaces the old', () => {
  put(shirt, { qty: 3 })
  const [cash, card, dollars] = [method(1, 0), method(2, 12), method(3, 0, dollar)]
  expect(returnOtherPayAmount(card, yuan, 300.01)).toBe(false)
  expect(returnOtherPayAmount(card, yuan, 200)).toBe(true)
  returnCollectionAmount(cash, yuan, 50)
  expect([toBePaidAmount(), changeAmount()]).toEqual([50, 0])
  returnCollectionAmount(cash, yuan, 500)
  expect([toBePaidAmount(), changeAmount()]).toEqual([0, 400])
  returnCollectionAmount(cash, yuan, 0)
  returnCollectionAmount(dollars, dollar, 20)
  expect([toBePaidAmount(), changeAmount()]).toEqual([0, 42])
})

test('an amount below the smallest coin is given up only if the shop allows it', () => {
  put(shirt, { npBillNo: 'J', npPrice: 99.7 })
  returnCollectionAmount(method(1, 0), yuan, 99.5)
  expect(toBePaidAmount()).toBe(0.2)
  state.parameterPreservation = { ...state.parameterPreservation, SD0112: parameter('1') } as never
  returnCollectionAmount(method(1, 0), yuan, 100)
  expect([toBePaidAmount(), changeAmount()]).toEqual([0, 0.5])
  returnCollectionAmount(method(1, 0), yuan, 99.5)
  expect([toBePaidAmount(), changeAmount(), checkout.payments.map((payment) => payment.amount)]).toEqual([
    0,
    0,
    [99.5, 0.2],
  ])
  // A card has left less than a coin: nobody hands anything over, and the sale can end.
  returnCollectionAmount(method(1, 0), yuan, 0)
  returnOtherPayAmount(method(2, 12), yuan, 99.65)
  returnCollectionAmount(method(1, 0), yuan, 0.05)
  expect([toBePaidAmount(), changeAmount(), checkout.payments.map((payment) => payment.amount)]).toEqual([
    0,
    0,
    [99.65, 0.05],
  ])
})
