import { beforeEach, expect, test } from 'vitest'
import { playBackEnd, refused, type Replies } from '#test/backEnd'
import { storage } from '#test/storage'
import { state } from '@/store'
import { checkout } from '../sale/checkout'
import { posSale, sale } from '../sale/state'
import { giveMoneyBack, refundOf } from './refunds'

beforeEach(() => storage.set('apiUrl', { baseIP: 'https://erp.test' }))

/** Gives back these payments of an order, and answers what the cashier reads. */
async function giveBack(payments: object[], replies: Replies = {}) {
  const backEnd = playBackEnd({
    'APIParameter/CheakPayFastPayDetailInfo': [],
    'PayManagementGather/PayQuery': refused('商户订单号不存在'),
    'PayManagementGather/PayRefund': { code: 0 },
    'SdPosOrder/UpdateRefundFailedOder': null,
    ...replies,
  })
  Object.assign(state, { posLogin: { counterId: 1 } })
  Object.assign(sale, posSale(), { returnGoodsDatas: { billCode: 'XS1', payList: payments, detailList: [] } })
  checkout.order = { billCode: 'XS2', sent: { sdPosOrderInputDto: { billCode: 'XS2', scPayList: payments } } } as never
  const said = await giveMoneyBack((_key, text, ...values) =>
    text.replace(/\{(\d)\}/g, (_all, at) => String(values[Number(at)])),
  )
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
])('a part of a wallet’s payment goes back out of %s', async (_what, orgAmount, orderAmount, replies) => {
  const payment = { payTypeId: 16, outTradeNo: 'ZF1', orgAmount, seq: 1, amount: -50 }
  const { backEnd } = await giveBack([payment], replies)
  expect(backEnd.sent('PayManagementGather/PayRefund')).toMatchObject([{ refundAmount: 5000, orderAmount }])
})

test('money that was entered by hand is named, for the cashier and the office: no wallet can give it back', async () => {
  const entered = { payTypeId: 3, paymentId: 905, paymentName: '微信', outTradeNo: '', ofReturn: true }
  const cash = { payTypeId: 0, paymentId: 901, outTradeNo: '', amount: 20 }
  const { backEnd, said } = await giveBack([
    { ...entered, seq: 1, sourceSeq: 1, amount: -308 },
    { ...entered, seq: 2, sourceSeq: 2, amount: -50 },
    // The second one pays on for what the customer keeps.
    { ...entered, seq: 3, sourceSeq: 2, amount: 40 },
    { ...cash, seq: 4 },
  ])
  expect(said).toBe('微信 308.00 没有付款单号，请人工退款；微信 10.00 没有付款单号，请人工退款')
  expect(backEnd.sent('SdPosOrder/UpdateRefundFailedOder')).toMatchObject([{ billCode: 'XS2', isUnionPayFail: true }])
  expect(refundOf(checkout.order!).open).toBe(318)
})
