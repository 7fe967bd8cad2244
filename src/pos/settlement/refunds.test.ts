import { beforeEach, expect, test } from 'vitest'
import { playBackEnd, refused, type Replies } from '#test/backEnd'
import { storage } from '#test/storage'
import { state } from '@/store'
import type { Translate } from '@/api'
import { checkout } from '../sale/checkout'
import { newSale, sale } from '../sale/state'
import { giveMoneyBack, refundOf, refundsByHand } from './refunds'

beforeEach(() => storage.set('apiUrl', { baseIP: 'https://erp.test' }))

const t: Translate = (_key, text, ...values) => text.replace(/\{(\d)\}/g, (_all, at) => String(values[Number(at)]))

/** Refunds these payments of an order, and returns what the cashier reads. */
async function giveBack(payments: object[], replies: Replies = {}) {
  const backEnd = playBackEnd({
    'APIParameter/CheakPayFastPayDetailInfo': [],
    'PayManagementGather/PayQuery': refused('商户订单号不存在'),
    'PayManagementGather/PayRefund': { code: 0 },
    'SdPosOrder/UpdateRefundFailedOder': null,
    ...replies,
  })
  Object.assign(state, { posLogin: { counterId: 1 } })
  Object.assign(sale, newSale(), { returnGoodsDatas: { billCode: 'XS1', payList: payments, detailList: [] } })
  checkout.order = { billCode: 'XS2', sent: { sdPosOrderInputDto: { billCode: 'XS2', scPayList: payments } } } as never
  const said = await giveMoneyBack(t)
  return { backEnd, said }
}

test.each<[string, number | undefined, number, Replies]>([
  ['all that was paid', 80, 8000, {}],
  ['what comes back, where an order of another till has not noted the rest', undefined, 5000, {}],
  [
    'what the gateway knows, where an earlier return has left a part to this order',
    50,
    32_800,
    { 'PayManagementGather/PayQuery': { code: 0, amount: 32_800, out_Trade_No: 'ZF1' } },
  ],
])('a partial refund to a wallet names as the original amount %s', async (_what, orgAmount, orderAmount, replies) => {
  const payment = { payTypeId: 16, outTradeNo: 'ZF1', orgAmount, seq: 1, amount: -50 }
  const { backEnd } = await giveBack([payment], replies)
  expect(backEnd.sent('PayManagementGather/PayRefund')).toMatchObject([{ refundAmount: 5000, orderAmount }])
})

test('a customer who paid by 微信 gets the same amount back, in cents', async () => {
  const { backEnd, said } = await giveBack([{ payTypeId: 3, outTradeNo: 'ZF1', seq: 1, amount: -50 }], {
    'UnifiedPayment/PayRefund': { errorCode: 0, success: true, content: { reqsn: 'T1', chnltrxid: 'W1' } },
  })
  expect(backEnd.sent('UnifiedPayment/PayRefund')).toMatchObject([{ amount: 5000, reqSn: 'ZF1' }])
  expect(said).toBe('')
})

test('cashier and office are told of payments entered by hand, because no wallet can refund them', async () => {
  const entered = { payTypeId: 3, paymentId: 905, paymentName: '微信', outTradeNo: '', ofReturn: true }
  const cash = { payTypeId: 0, paymentId: 901, outTradeNo: '', amount: 20 }
  const { backEnd, said } = await giveBack([
    { ...entered, seq: 1, sourceSeq: 1, amount: -308 },
    { ...entered, seq: 2, sourceSeq: 2, amount: -50 },
    // The second one still pays for what the customer keeps.
    { ...entered, seq: 3, sourceSeq: 2, amount: 40 },
    { ...cash, seq: 4 },
  ])
  expect(said).toBe('微信 308.00 没有付款单号，请退给顾客；微信 10.00 没有付款单号，请退给顾客')
  expect(backEnd.sent('SdPosOrder/UpdateRefundFailedOder')).toMatchObject([
    { billCode: 'XS2', isUnionPayFail: true, remark: `${said}（由店铺退给顾客，总部不用再退）` },
  ])
  expect(refundOf(checkout.order!).open).toBe(318)
})

test('refused wallet refunds go to the office in one note, payments without a number to the cashier', async () => {
  const payment = { payTypeId: 16, paymentName: '聚合支付', amount: -50 }
  const { said } = await giveBack(
    ['ZF1', 'ZF2', ''].map((outTradeNo, seq) => ({ ...payment, outTradeNo, seq })),
    { 'PayManagementGather/PayRefund': refused('余额不足') },
  )
  expect(said).toMatch(
    /^退款失败：商户订单号ZF1余额不足。.*; 退款失败：商户订单号ZF2余额不足。.*; 总部会退回原付款账户，不要另付现金。 聚合支付 50.00 没有付款单号，请退给顾客$/,
  )
})

const cash = { payTypeId: 0, paymentId: 901, paymentName: '现金', currencyId: 1 }
const card = { payTypeId: 12, paymentId: 902, paymentName: '银行卡', currencyId: 1 }
const dollars = { payTypeId: 12, paymentId: 908, paymentName: '外币卡', currencyId: 2 }
const wallet = { payTypeId: 3, paymentId: 905, paymentName: '微信', outTradeNo: 'ZF1' }
const cents = { payTypeId: 0, paymentId: '', paymentName: '抹零', amount: -0.6 }
const coupon = { payTypeId: 5, paymentName: '优惠券', amount: -20 }

test.each<[string, object[], string]>([
  ['by card', [{ ...card, amount: -569 }], '请用银行卡退 569.00 元。'],
  ['partly in cash', [{ ...wallet, amount: -100 }, { ...cash, amount: -45 }, cents], '请用现金退 45.00 元。'],
  [
    'in cash, since a wallet can’t take it back',
    [{ ...cash, amount: -569, insteadOf: '微信' }],
    '请用现金退 569.00 元。',
  ],
  ['in dollars', [{ ...dollars, amount: -72, payNum: -10 }], '请用外币卡退 $10.00。'],
  ['in cash of dollars', [{ ...cash, currencyId: 2, amount: -72, payNum: -10 }], '请用现金退 $10.00。'],
  [
    'by card, less what this goes on paying for',
    [
      { ...card, amount: -569 },
      { ...card, amount: 500 },
    ],
    '请用银行卡退 69.00 元。',
  ],
  [
    'by nobody: the card pays for what is taken instead',
    [
      { ...card, amount: -569 },
      { ...card, amount: 569 },
      { ...cash, amount: 31 },
    ],
    '',
  ],
  [
    'in two ways',
    [
      { ...card, amount: -50 },
      { ...cash, amount: -45 },
    ],
    '请用银行卡退 50.00 元。 请用现金退 45.00 元。',
  ],
  ['in cash alone', [{ ...cash, amount: -45 }, cents, coupon], ''],
  ['by a wallet alone', [{ ...wallet, amount: -100 }], ''],
])('the cashier is told what to give back by hand: %s', (_how, payments, said) => {
  state.currentShopAllCurrency = [{ id: 1 }, { id: 2, symbol: '$' }] as never
  expect(refundsByHand({ scPayList: payments } as never, t)).toBe(said)
})
