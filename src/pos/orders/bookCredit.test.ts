import { beforeEach, expect, test, vi } from 'vitest'
import { openDialogs } from '@/platform/feedback/dialogs'
import { state } from '@/store'
import { playBackEnd, type Replies } from '../../../tests/support/backEnd'
import { newSale, sale } from '../sale/state'
import { checkout } from '../sale/checkout'
import { creditRefusal, noteCredit, settleShoppingGold } from './bookCredit'
import type { SalesOrder } from './salesOrder'
import { storage } from '#test/storage'

const t = (_key: string, text: string) => text
const order = (billCode: string, ...amounts: number[]) => {
  const scPayList = amounts.map((amount) => ({ payTypeId: 15, amount }))
  return { sdPosOrderInputDto: { billCode, mbBrandCode: 'Z7', scPayList } } as unknown as SalesOrder
}
const play = (replies: Replies) =>
  playBackEnd({ 'CrmBillSyncLog/Create': null, 'SdPosOrder/UpdateRefundFailedOder': null, ...replies })

beforeEach(() => {
  storage.clear()
  storage.set('apiUrl', { baseIP: 'https://erp.test' })
  Object.assign(sale, newSale())
  Object.assign(state, { organizationParameter: { SD0012: '0' }, posLogin: { counterId: 111 } })
})

async function sell(ZezuRovoShoppingGold: object) {
  play({ 'ZezuRovo/ZezuRovoShoppingGold': ZezuRovoShoppingGold })
  const sold = order('XS1', 100)
  noteCredit(sold)
  await settleShoppingGold(sold)
}
const failed = { errorCode: 3, errorMsg: '余额已变' }

/**
 * Returns the goods of the sold order. With an answer, the cashier is asked whether the office has taken the credit since.
 */
async function takeBack(sold: object, answer?: boolean) {
  const { sent } = play({ 'ZezuRovo/ZezuRovoShoppingGold': { errorCode: 0 } })
  sale.returnGoodsDatas = { billCode: 'XS1', ...sold } as typeof sale.returnGoodsDatas
  const back = order('TH1', -100)
  const refusal = creditRefusal(back, t)
  if (answer !== undefined) openDialogs[0].answer(answer)
  noteCredit(back)
  await settleShoppingGold(back, await refusal)
  await vi.waitFor(() => expect(sent('SdPosOrder/UpdateRefundFailedOder')).toHaveLength(1))
  return [sent('ZezuRovo/ZezuRovoShoppingGold').length, sent('SdPosOrder/UpdateRefundFailedOder')[0].remark]
}
const withoutCredit = '原订单 XS1 的购物金没有扣减，本次退货没有退回购物金'
const booked = '购物金扣款/退款操作成功'

test("credit that a sale didn't take is refunded only if the office has taken it since", async () => {
  await sell(failed)
  expect(await takeBack({}, false)).toEqual([0, withoutCredit])
  expect(await takeBack({}, true)).toEqual([1, booked])
})

test("credit that was taken is refunded unasked, and another till sees from the order if it wasn't", async () => {
  await sell({ errorCode: 0 })
  expect(await takeBack({})).toEqual([1, booked])
  expect(await takeBack({ isUnionPayFail: true }, false)).toEqual([0, withoutCredit])
})

test("credit never taken can pay in an exchange, and isn't refunded for those goods either", async () => {
  await sell(failed)
  const { sent } = play({ 'ZezuRovo/ZezuRovoShoppingGold': { errorCode: 0 } })
  sale.returnGoodsDatas = { billCode: 'XS1' } as typeof sale.returnGoodsDatas
  const exchange = order('HH1', -100, 100)
  const refusal = await creditRefusal(exchange, t)
  noteCredit(exchange, refusal)
  await settleShoppingGold(exchange, refusal)
  await vi.waitFor(() =>
    expect(sent('SdPosOrder/UpdateRefundFailedOder')).toMatchObject([{ billCode: 'HH1', isUnionPayFail: true }]),
  )
  expect(sent('ZezuRovo/ZezuRovoShoppingGold')).toEqual([])
  expect(await takeBack({ billCode: 'HH1' }, false)).toEqual([0, withoutCredit.replace('XS1', 'HH1')])
})

test('the office is told of a return whose credit may have been refunded before a restart', async () => {
  const { sent } = play({})
  const back = order('TH1', -100)
  checkout.order = { sent: back, stage: 'created', id: 2, wasForgotten: true }
  const refusal = await creditRefusal(back, t)
  checkout.order = undefined
  noteCredit(back, refusal)
  await settleShoppingGold(back, refusal)
  await vi.waitFor(() =>
    expect(sent('SdPosOrder/UpdateRefundFailedOder').at(-1)).toMatchObject({ billCode: 'TH1', isUnionPayFail: true }),
  )
})
