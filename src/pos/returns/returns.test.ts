import { beforeEach, expect, test, vi } from 'vitest'
import { dialogs } from '@/platform'
import { state } from '@/store'
import { playBackEnd } from '#test/backEnd'
import { markAddOns } from '../cart/addOns'
import { totalsOf } from '../cart/totals'
import { sale } from '../sale/state'
import { getPosRefundAuth, splitPayments } from './beginReturn'
import { returnLines } from './returnLines'
import { fixedQtyFault, checkboxChange, withLostGifts } from './selection'
import {
  askSoldOrder,
  readySoldOrder,
  sameStyleOnly,
  type SoldLine,
  type SoldOrder,
  type SourcePayment,
} from './soldOrder'
import { returnsToAccount, sourceCollectionMethod } from './sourcePayments'

const line = (seq: number, more: Partial<SoldLine> = {}) =>
  ({
    id: seq,
    seq,
    billCode: 'XS1',
    productId: seq,
    skuId: seq,
    productName: `商品${seq}`,
    saleTypeID: 4,
    presentFromSeq: 0,
    qty: 1,
    rejQty: 0,
    allowRefund: true,
    retailPrice: 100,
    payamount: 100,
    refundPayamount: 0,
    ...more,
  }) as SoldLine
const order = (detailList: SoldLine[], more: Partial<SoldOrder> = {}) =>
  readySoldOrder({
    id: 1,
    billCode: 'XS1',
    billDate: '',
    shopID: 11,
    payamount: 0,
    allowRefund: true,
    payList: [],
    detailList,
    ...more,
  })
const ticked = (lines: SoldLine[]) => lines.filter((one) => one.isCheck).map(({ seq }) => seq)
const t = (_key: string, text: string) => text

beforeEach(() => {
  state.organizationParameter = { SD0072: '0' }
  state.parameterPreservation = { SD0028: { paraValue: '2' } } as never
})

test.each<[string, Partial<SoldLine>[], Partial<SoldOrder>, number, number[]]>([
  ['a line goes alone', [{}, {}], {}, 0, [1]],
  [
    "an order that goes back whole is ticked whole, but for what can't",
    [{}, {}, { allowRefund: false }],
    { allReturn: true },
    0,
    [1, 2],
  ],
  ['lines that are bound go together', [{ returnType: 'A' }, {}, { returnType: 'A' }], {}, 0, [1, 3]],
  ['a line takes its gifts along', [{}, { saleTypeID: 2, presentFromSeq: 1 }, {}], {}, 1, [1, 2]],
  [
    'a package is bound by its marks, not by gifts',
    [{ packageId: 5 }, { saleTypeID: 2, presentFromSeq: 1 }],
    {},
    1,
    [1],
  ],
])('lines ticked for a return: %s', (_case, lines, more, SD0072, expected) => {
  state.organizationParameter = { SD0072: String(SD0072) }
  const sold = order(
    lines.map((one, index) => line(index + 1, one)),
    more,
  )
  expect(ticked(checkboxChange(sold, sold.detailList[0], false))).toEqual(expected)
})

test("a size exchange takes only one line, and the quantities of bound lines can't be changed", () => {
  const sold = order([line(1), line(2, { returnType: 'A' }), line(3, { returnType: 'A' })])
  const one = { ...sold, detailList: checkboxChange(sold, sold.detailList[0], true) }
  expect(ticked(checkboxChange(one, one.detailList[1], true))).toEqual([2])
  expect(fixedQtyFault(sold, sold.detailList[0], t)).toBeUndefined()
  expect(fixedQtyFault(sold, sold.detailList[1], t)).toContain('捆绑')
  expect(fixedQtyFault({ ...sold, allReturn: true }, sold.detailList[0], t)).toContain('整单')
})

test("a promotion's gift is returned too when none of the goods that earned it are kept", () => {
  const sold = order([
    line(1, { activiteId: 7 }),
    line(2, { activiteId1: 7 }),
    line(3, { saleTypeID: 2, activiteId: 7 }),
  ])
  const tick = (...seqs: number[]) => ({
    ...sold,
    detailList: sold.detailList.map((one) => ({ ...one, isCheck: seqs.includes(one.seq) })),
  })
  expect(ticked(withLostGifts(tick(1)))).toEqual([1])
  expect(ticked(withLostGifts(tick(1, 2)))).toEqual([1, 2, 3])
})

test("goods from another owner's shop can only be exchanged for another size", () => {
  const sold = order([line(1)], { shopID: 12, shopWorkPropertyid: 1, customerSupplierId: 5 })
  const rule = (workProperty: number, customerSupplierId: number, shopsShare: boolean) =>
    sameStyleOnly(sold, { shopId: 11, workProperty, customerSupplierId, shopsShare }).isSameParagraph
  expect([rule(5, 5, true), rule(5, 5, false), rule(5, 6, true), rule(0, 5, true)]).toEqual([false, true, true, true])
})

test("a sold order's shop and ways to pay are known, even if the service writes numbers as texts", async () => {
  playBackEnd({
    'SdPosOrder/GetAppQueryOnDutyInfo': {
      shopID: '11',
      payList: [
        { payTypeId: '3', payPlatformId: '5', paymentId: '', balanceNumber: '007' },
        { payTypeId: '6', payNum: '1000' },
      ],
      detailList: [],
    },
  })
  const sold = await askSoldOrder('XS1')
  expect(sameStyleOnly(sold, { shopId: 11, shopsShare: false }).isSameParagraph).toBe(false)
  expect(sold.payList).toMatchObject([
    { payTypeId: 3, payPlatformId: 5, paymentId: '', balanceNumber: '007' },
    { payTypeId: 6, dischargeIntegral: 1000 },
  ])
})

test('returns in parts add up to the sale', () => {
  const back = (rejQty: number, refundPayamount: number, qty: number) => {
    // Another till hasn't said how it rounds.
    const extInfo = { roundDigitNum: null, roundStyle: null }
    const sold = order([line(1, { qty: 3, rejQty, payamount: 100, refundPayamount })], { extInfo })
    sold.detailList[0] = { ...sold.detailList[0], isCheck: true, qty }
    return returnLines(sold, false)[0]
  }
  expect(back(0, 0, 1)).toMatchObject({ qty: -1, payamount: -33.33, sourceBillNo: 'XS1', sourceSeq: 1, posOrderId: 1 })
  expect(back(1, 33.33, 2)).toMatchObject({ qty: -2, payamount: -66.67 })
})

test('pieces returned one by one never refund more than their share of an agreed total', () => {
  const [qty, payamount] = [8, 99.97]
  let refunded = 0
  for (let rejQty = 0; rejQty < qty; rejQty++) {
    const sold = order([line(1, { qty, rejQty, payamount, refundPayamount: refunded })])
    sold.detailList[0] = { ...sold.detailList[0], isCheck: true, qty: 1 }
    refunded = Math.round((refunded - returnLines(sold, false)[0].payamount) * 100) / 100
    expect(refunded).toBeLessThan((payamount / qty) * (rejQty + 1) + 0.0051)
  }
  expect(refunded).toBe(payamount)
})

test('an order that must be returned whole sells the kept goods again', () => {
  const sold = order([line(1, { qty: 3, rejQty: 1, payamount: 300, refundPayamount: 100 }), line(2)], {
    isOvercharge: true,
  })
  sold.detailList[0] = { ...sold.detailList[0], isCheck: true, qty: 1 }
  const lines = returnLines(sold, false)
  expect(lines.map(({ skuId, qty, payamount }) => [skuId, qty, payamount])).toEqual([
    [1, -2, -200],
    [2, -1, -100],
    [1, 1, 100],
    [2, 1, 100],
  ])
  expect(lines[2]).toMatchObject({ saleTypeID: 5, rejQty: 0, refundPayamount: 0 })
  expect(returnLines(sold, true)).toMatchObject([{ saleTypeID: 19 }])
})

test.each([
  ['one of two coats comes back with its own code', {}, [['b']]],
  ['the customer keeps the other one of an order that goes back whole', { isOvercharge: true }, [['a', 'b'], ['a']]],
])('unique codes in a return: %s', (_case, more, codes) => {
  const sdPosOrderUniqueDto = ['a', 'b'].map((productUniqueCode) => ({ productUniqueCode }))
  const sold = order([line(1, { qty: 2, payamount: 200, sdPosOrderUniqueDto })], more)
  const detailList = sold.detailList.map((coats) => ({ ...coats, isCheck: true, qty: 1, backCodes: ['b'] }))
  const found = returnLines({ ...sold, detailList }, false)
  expect(found.map((one) => one.sdPosOrderUniqueDto.map(({ productUniqueCode }) => productUniqueCode))).toEqual(codes)
})

test('kept goods allow only as many add-ons as they have earned', () => {
  const trousers = { activiteId: 503, swapProductQty: 3 }
  const sold = order([line(1, { qty: 2, ...trousers }), line(2, trousers), line(3)], { isOvercharge: true })
  sold.detailList[0] = { ...sold.detailList[0], isCheck: true, qty: 1 }
  const kept = returnLines(sold, false).filter(({ qty }) => qty > 0)
  expect(kept.map(({ swapProductQty }) => swapProductQty)).toEqual([2, 2, undefined])
  // Socks whose trousers went for another size earlier are the customer's all the same.
  const [socks] = returnLines(
    order([line(1, { saleTypeID: 2, activiteId: 503 })], { isOvercharge: true }),
    false,
  ).slice(1)
  expect(markAddOns([socks])).toEqual([socks])
})

test('a returned gift refers to its goods by their new line number', () => {
  const sold = order([line(1), line(2, { qty: 2 }), line(3, { qty: 2, saleTypeID: 2, presentFromSeq: 2 })])
  sold.detailList = sold.detailList.map((one) => ({ ...one, isCheck: one.seq > 1 }))
  expect(returnLines(sold, false)).toMatchObject([
    { seq: 1, skuId: 2, presentFromSeq: 0 },
    { seq: 2, skuId: 3, presentFromSeq: 1 },
  ])
})

const paid = (payTypeId: number, amount: number, more: Partial<SourcePayment> = {}) =>
  ({
    payTypeId,
    paymentId: payTypeId,
    paymentName: '',
    seq: payTypeId,
    orgAmount: amount,
    amount,
    returnAmount: 0,
    ...more,
  }) as SourcePayment
const parts = (lines: SourcePayment[]) => lines.map(({ payTypeId, returnAmount }) => [payTypeId, returnAmount])

test.each<[string, SourcePayment[], number, number, boolean, unknown]>([
  [
    'wallets first, cash last',
    [paid(0, 100), paid(2, 80)],
    150,
    0,
    true,
    [
      [
        [2, 80],
        [0, 70],
      ],
      [],
      0,
    ],
  ],
  [
    'the largest payment of a kind first',
    [paid(2, 80, { seq: 1 }), paid(2, 100, { seq: 2 })],
    150,
    0,
    true,
    [
      [
        [2, 100],
        [2, 50],
      ],
      [],
      0,
    ],
  ],
  ['what is taken instead is paid first', [paid(2, 100)], 100, 60, true, [[[2, 40]], [[2, 60]], 0]],
  [
    'a coupon pays for what stays, and the phone gets the piece back',
    [paid(5, 60), paid(2, 240)],
    300,
    200,
    true,
    [
      [[2, 100]],
      [
        [5, 60],
        [2, 140],
      ],
      0,
    ],
  ],
  [
    "what a coupon has over is nobody's",
    [paid(5, 60), paid(2, 240)],
    300,
    40,
    true,
    [
      [
        [5, 20],
        [2, 240],
      ],
      [[5, 40]],
      20,
    ],
  ],
  [
    "a coupon that doesn't hold any more goes back to the customer",
    [paid(5, 60), paid(2, 240)],
    300,
    200,
    false,
    [
      [
        [5, 60],
        [2, 40],
      ],
      [[2, 200]],
      0,
    ],
  ],
  [
    'nothing is sold, so all goes back',
    [paid(5, 60), paid(2, 240)],
    300,
    0,
    true,
    [
      [
        [5, 60],
        [2, 240],
      ],
      [],
      0,
    ],
  ],
])('how a refund is shared among the payments: %s', (_case, payments, returned, sold, holds, expected) => {
  const { refund, servePurpose, deduction } = sourceCollectionMethod({ payments, returned, sold, holds: () => holds })
  expect([parts(refund), parts(servePurpose), deduction]).toEqual(expected)
})

test("a wallet's payment goes back only through the account that took it", () => {
  const bound = paid(3, 10, { payPlatformId: 5, merchantNo: 'M1', subMerchantNo: 'S1' })
  const account = { payTypeId: 3, payPlatformId: 5, merchantNo: 'M1', subMerchantNo: 'S1' }
  expect([
    returnsToAccount(bound, [account]),
    returnsToAccount(bound, [{ ...account, subMerchantNo: 'S2' }]),
    returnsToAccount(bound, []),
    returnsToAccount(paid(0, 10), []),
  ]).toEqual([true, false, false, true])
})

test("an exchange keeps the chain's coupon as payment, and gives a brand's own coupon back", () => {
  const coupon = (balanceNumber: string) => ({ ...paid(5, 50), balanceNumber })
  const sold = order([line(1)], { payList: [coupon('OWN'), coupon('UA1')] })
  Object.assign(sale, {
    currentSalesType: 5,
    returnGoodsDatas: sold,
    membershipCoupon: [{ couponCode: 'OWN' }, { couponCode: 'UA1', mbBrandPlatformCode: 'UA' }],
    commodityCollectionData: [
      { ...line(1), qty: -1, payamount: -100 },
      { ...line(2), payamount: 100 },
    ],
  })
  Object.assign(state, { parameterPreservation: { SD0045: { paraValue: '1' } } })
  expect(splitPayments().servePurpose.map(({ balanceNumber }) => balanceNumber)).toEqual(['OWN'])
})

/** Three pieces were sold for 158.90 instead of 159; `gone` of them were returned earlier, for `refunded`. */
test.each([
  ['the whole order is worth what was paid for it', 0, 0, 3, 0, 159],
  ['one piece is rounded like any total', 0, 0, 1, 0, 52],
  ['the last pieces are worth what is left', 1, 52, 2, 0, 107],
  ['what is kept and sold anew costs a rounded amount too', 0, 0, 3, 105.93, 159],
])('a return with totals rounded up and lines not rounded: %s', (_case, gone, refunded, qty, kept, returned) => {
  const rounding = { SD0026: '1', SD0027: '0', SD0028: '2' }
  state.parameterPreservation = Object.fromEntries(
    Object.entries(rounding).map(([code, paraValue]) => [code, { paraValue }]),
  ) as never
  const sold = order([line(1, { qty: 3, rejQty: gone, payamount: 158.9 })], {
    payList: [{ ...paid(0, 159), amount: 159 - refunded }],
  })
  const back = {
    ...line(1),
    sourceBillNo: 'XS1',
    sourceSeq: 1,
    qty: -qty,
    payamount: { 1: -52.97, 2: -105.93, 3: -158.9 }[qty]!,
  }
  const lines = [back, ...(kept ? [{ ...back, qty: 2, payamount: kept }] : [])] as never[]
  Object.assign(sale, { currentSalesType: 5, returnGoodsDatas: sold, commodityCollectionData: lines })
  const due = (kept ? 106 : 0) - returned
  sale.POSMainTableData.payamount = totalsOf(lines).payamount
  expect(Number(sale.POSMainTableData.payamount)).toBe(due)
  const { refund, servePurpose } = splitPayments()
  const sum = (payments: SourcePayment[]) => payments.reduce((all, { returnAmount }) => all + returnAmount, 0)
  expect([sum(refund), sum(servePurpose)]).toEqual([-due, kept ? 106 : 0])
})

test.each([2, 1])('an order whose total had no decimals is refunded as paid, even if totals have %i by now', (now) => {
  state.parameterPreservation = { SD0027: { paraValue: now }, SD0028: { paraValue: 2 } } as never
  const sold = order([line(1, { qty: 3, rejQty: 1, payamount: 158.9 })], {
    extInfo: { interStyle: 1, interDigitMum: 0, roundStyle: 0, roundDigitNum: 2 },
    payList: [{ ...paid(0, 159), amount: 106.03 }],
  })
  const back = { ...line(1), sourceBillNo: 'XS1', sourceSeq: 1, qty: -2, payamount: -105.93 }
  Object.assign(sale, { currentSalesType: 5, returnGoodsDatas: sold })
  expect(Number(totalsOf([back] as never[]).payamount)).toBe(-106.03)
})

test('a size exchange costs nothing, however the total of its order was rounded', () => {
  state.parameterPreservation = { SD0027: { paraValue: 0 }, SD0028: { paraValue: 2 } } as never
  // 169 were paid for 129.60 and 39.60, and 130 were refunded earlier.
  const sold = order([line(1, { rejQty: 1, payamount: 129.6 }), line(2, { payamount: 39.6 })], {
    payList: [{ ...paid(0, 169), amount: 39 }],
  })
  const back = { ...line(2), sourceBillNo: 'XS1', sourceSeq: 2, qty: -1, payamount: -39.6 }
  Object.assign(sale, { currentSalesType: 19, returnGoodsDatas: sold })
  const size = { ...line(3), qty: 1, payamount: 39.6, takesOver: true }
  expect(Number(totalsOf([back, size] as never[]).payamount)).toBe(0)
})

test('an exchange names the coupon that the customer gets back, and the points keep paying', async () => {
  const asked = vi.spyOn(dialogs, 'confirm').mockResolvedValue(true)
  const sold = order([line(1)], {
    couponList: [{ couponCode: 'YHQ1', couponName: '满200减20' }] as never,
    payList: [paid(6, 5, { dischargeIntegral: 500 }), paid(5, 20, { balanceNumber: 'YHQ1' }), paid(0, 175)],
  })
  Object.assign(sale, {
    currentSalesType: 5,
    returnGoodsDatas: sold,
    membershipCoupon: [],
    commodityCollectionData: [
      { ...line(1), qty: -2, payamount: -200 },
      { ...line(2), payamount: 100 },
    ],
  })
  Object.assign(state, {
    parameterPreservation: {},
    organizationFunctionalCurrency: { symbol: '¥' },
    currentShopAllCurrency: [{ symbol: '¥' }],
  })
  expect(await getPosRefundAuth(splitPayments(), t)).toBe(true)
  expect(asked.mock.calls).toMatchObject([[{ content: '应退券：满200减20' }]])
})
