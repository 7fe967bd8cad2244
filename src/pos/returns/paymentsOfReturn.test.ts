import { beforeEach, expect, test } from 'vitest'
import { state } from '@/store'
import { settledBy } from '../payment/money'
import { paymentsOfReturn, wayBackFault } from './paymentsOfReturn'
import type { SourcePayment } from './soldOrder'
import { sourceCollectionMethod, wasWrittenOff } from './sourcePayments'

const method = (id: number, payTypeid: number, paymentName: string, currencyId = 1) => ({
  id,
  payTypeid,
  paymentCode: `P${id}`,
  paymentName,
  currencyId,
  currencyName: '',
})
beforeEach(() => {
  state.PaymentManagementData = [
    method(901, 0, '现金'),
    method(902, 12, '银行卡'),
    method(904, 2, '支付宝'),
    method(907, 0, '美元现金', 2),
    method(908, 12, '外币卡', 2),
    method(911, 11, '礼品卡'),
  ] as never
  state.currentShopAllCurrency = [
    { id: 1, currencyName: '人民币', symbol: '¥' },
    { id: 2, currencyName: '美元', symbol: '$', fixExrateValue: 7.2 },
  ] as never
})

/** Payments as the sale's till has sent them, and as the back end returns them. */
const paid = (seq: number, payTypeId: number, paymentId: number | string, amount: number, more: object = {}) =>
  ({
    seq,
    payTypeId,
    paymentId,
    paymentName: `${paymentId}`,
    orgAmount: amount,
    amount,
    payNum: amount,
    payRate: 1,
    currencyOperator: '*',
    returnAmount: 0,
    ...more,
  }) as SourcePayment
const withChange = paid(1, 0, 901, 149.7, { payNum: 300, changeBaseCurrency: 150.3, changeSettlementCurrency: 150.3 })
const card = paid(1, 11, 911, 100, { balanceNumber: 'LPK1', storedValueRespondCode: 'H1' })
const cents = [
  paid(1, 0, 901, 368.2, { payNum: 400, changeBaseCurrency: 31.8 }),
  paid(2, 0, '', 0.09, { paymentName: '抹零' }),
]

test('a refund without cash uses another method entered by hand, and is refused if there is none', () => {
  const split = sourceCollectionMethod({ payments: [paid(1, 0, 901, 50)], returned: 50, sold: 0, holds: () => true })
  const t = (_key: string, text: string) => text
  state.PaymentManagementData = [method(902, 12, '银行卡')] as never
  expect(wayBackFault(split, t)).toBeUndefined()
  expect(paymentsOfReturn(split)).toMatchObject([{ payTypeid: 12, paymentId: 902, amount: -50 }])
  state.PaymentManagementData = [method(904, 2, '支付宝')] as never
  expect(wayBackFault(split, t)).toContain('没有可以退款的收款方式')
})

test('a refund is in the currency that was paid, even if the shop takes neither that nor cash', () => {
  state.PaymentManagementData = [method(904, 2, '支付宝')] as never
  const dollars = paid(1, 12, 899, 72, { payNum: 10, payRate: 7.2, currencyId: 2, currencyName: '美元' })
  const split = sourceCollectionMethod({
    payments: [dollars, paid(2, 12, 898, 28)],
    returned: 100,
    sold: 0,
    holds: () => true,
  })
  expect(wayBackFault(split, (_key: string, text: string) => text)).toBeUndefined()
  expect(paymentsOfReturn(split).map(({ currencyName, payNum }) => [currencyName, payNum])).toEqual([
    ['美元', -10],
    ['人民币', -28],
  ])
})

test('written-off cents are recognised by their missing payment method, however that is sent', () => {
  const of = (paymentId: unknown) => wasWrittenOff({ payTypeId: 0, paymentId: paymentId as number })
  expect(['', '0', 0, null, undefined, 901, '901'].map(of)).toEqual([true, true, true, true, true, false, false])
})

test.each<[string, SourcePayment[], number, number, [number, number | string, number, number][]]>([
  ["the change of the sale is nobody's", [withChange], 49.9, 0, [[0, 901, -49.9, -49.9]]],
  [
    "dollars come back in the shop's own money",
    [paid(1, 0, 907, 129, { payNum: 20, payRate: 7.1, changeBaseCurrency: 13 })],
    129,
    0,
    [[0, 901, -129, -129]],
  ],
  [
    'a foreign card gets what it paid, at the rate of that day',
    [paid(1, 12, 908, 71, { payNum: 10, payRate: 7.1 })],
    71,
    0,
    [[12, 908, -71, -10]],
  ],
  [
    'a part of a payment in yen, of which one yuan is worth twenty',
    [paid(1, 12, 908, 50, { payNum: 1000, payRate: 20, currencyOperator: '/' })],
    25,
    0,
    [[12, 908, -25, -500]],
  ],
  [
    'cents that the shop gave up are not paid out',
    cents,
    368.29,
    0,
    [
      [0, 901, -368.2, -368.2],
      [0, '', -0.09, -0.09],
    ],
  ],
  ['the last piece bears them', cents, 200, 0, [[0, 901, -200, -200]]],
  [
    'goods of a gift card are exchanged',
    [card],
    100,
    60,
    [
      [11, 911, -100, -100],
      [11, 911, 60, 60],
    ],
  ],
  [
    'a way to pay that this shop lacks gets its money all the same',
    [paid(1, 12, 899, 100)],
    100,
    60,
    [
      [12, 899, -100, -100],
      [12, 899, 60, 60],
    ],
  ],
  [
    'so does the wallet of a mall’s page, and an account that another shop has under its own number',
    [paid(1, 3, '931', 70, { payPlatformId: 26, outTradeNo: 'T1' }), paid(2, 4, 932, 30)],
    100,
    0,
    [
      [3, 931, -70, -70],
      [4, 932, -30, -30],
    ],
  ],
  [
    'a wallet that another merchant has charged is paid in cash',
    [paid(1, 2, 904, 100, { payPlatformId: 5, merchantNo: 'M9', subMerchantNo: 'S9' })],
    100,
    0,
    [[0, 901, -100, -100]],
  ],
  [
    'points are points',
    [paid(1, 6, 0, 5, { payNum: '500', payRate: 0.01, currencyOperator: '', dischargeIntegral: 500 })],
    5,
    0,
    [[6, 0, -5, -500]],
  ],
])('the payments of a return: %s', (_case, payments, returned, sold, expected) => {
  const lines = paymentsOfReturn(sourceCollectionMethod({ payments, returned, sold, holds: () => true }))
  expect(lines.map(({ payTypeid, paymentId, amount, payNum }) => [payTypeid, paymentId, amount, payNum])).toEqual(
    expected,
  )
  expect(lines.reduce((sum, line) => sum + settledBy(line), 0)).toBeCloseTo(sold - returned, 5)
  // The reservation on the account was used up by the sale.
  expect(lines.some((line) => line.storedValueRespondCode)).toBe(false)
})

test('returns piece by piece refund exactly the dollars and points that were paid', () => {
  const payments = [
    paid(1, 12, 908, 118.66, { payNum: 16.48, payRate: 7.2 }),
    paid(2, 6, 0, 10, { dischargeIntegral: 1000 }),
  ]
  const sums = payments.map((payment) => {
    let [left, number] = [payment.amount, 0]
    for (const part of [payment.amount / 3, payment.amount / 3, payment.amount].map(
      (one) => Math.round(one * 100) / 100,
    )) {
      const returned = Math.min(part, left)
      const split = sourceCollectionMethod({
        payments: [{ ...payment, amount: left }],
        returned,
        sold: 0,
        holds: () => false,
      })
      number += paymentsOfReturn(split)[0].payNum
      left = Math.round((left - returned) * 100) / 100
    }
    return [left, Number(number.toFixed(2))]
  })
  expect(sums).toEqual([
    [0, -16.48],
    [0, -1000],
  ])
  // The back end may name a payment in parts.
  const half = paid(1, 12, 908, 59.33, { payNum: 8.24, payRate: 7.2 })
  const split = sourceCollectionMethod({ payments: [half, half], returned: 118.66, sold: 0, holds: () => false })
  expect(paymentsOfReturn(split).map(({ payNum }) => payNum)).toEqual([-16.48])
})
