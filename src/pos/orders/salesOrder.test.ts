import { expect, test } from 'vitest'
import { playBackEnd } from '#test/backEnd'
import { state } from '@/store'
import { askSoldOrder } from '../returns/soldOrder'
import type { Payment } from '../sale/payment'
import { changeCart } from '../cart/cart'
import { newLine } from '../cart/newLine'
import { order } from '../sale/sale'
import { asOrderPayment, salesOrder } from './salesOrder'

const sent = [
  { payTypeid: 3, amount: 100, payNum: 100, out_trade_no: 'ZF1' },
  { payTypeid: 11, amount: 50, payNum: 50, balanceNumber: 'LPK1', storedValueRespondCode: 'H1' },
  { payTypeid: 6, amount: 5, payNum: '500' },
].map((payment, index) => asOrderPayment(payment as Payment, index))

test.each([
  ['that the till uses', ['outTradeNo', 'depositRespondCode', 'dischargeIntegral']],
  ['that returns use', ['out_trade_no', 'storedValueRespondCode', 'payNum']],
])('the payments of a sold order are complete if their fields have only the names %s', async (_name, untold) => {
  const payList = sent.map((payment) =>
    Object.fromEntries(Object.entries(payment).filter(([name]) => !untold.includes(name))),
  )
  playBackEnd({ 'SdPosOrder/GetAppQueryOnDutyInfo': { billCode: 'XS1', payList, detailList: [] } })
  expect((await askSoldOrder('XS1')).payList).toMatchObject([
    { outTradeNo: 'ZF1' },
    { depositRespondCode: 'H1' },
    { dischargeIntegral: 500 },
  ])
})

test("a returned line's discount is sent as negative, and a joint gift under both of its names", async () => {
  playBackEnd({ 'ProductCombineManagement/GetCombineItemsBySkuIds': {} })
  state.posLogin = { counterId: 1 } as never
  const shirt = newLine({ productId: 1, skuId: 1, productName: '上衣', retailPrice: 200 })
  changeCart(() => [
    { ...shirt, qty: -1, payamount: -175, preferentialAmount: 25, sourceBillNo: 'XS1' },
    { ...shirt, qty: 1, heldPrice: 180, payamount: 180, preferentialAmount: 20 },
  ])
  Object.assign(order(), { activityId: 70 })
  const { detailList, mcJointGiftActId, activityId } = (await salesOrder()).sdPosOrderInputDto
  expect(detailList.map(({ preferentialAmount }) => preferentialAmount)).toEqual([-25, 20])
  expect([mcJointGiftActId, activityId]).toEqual([70, 70])
})

test("a piece's code is sent with its SKU, both for scanned pieces and for returned ones", async () => {
  playBackEnd({ 'ProductCombineManagement/GetCombineItemsBySkuIds': {} })
  state.posLogin = { organizationID: 3 } as never
  const ring = { productId: 1, skuId: 12, productName: '戒指', retailPrice: 200 }
  const told = [{ id: 5, posOrderID: 7, productUniqueCode: 'R2' }]
  changeCart(() => [
    newLine({ ...ring, productUniqueCode: 'R1' }),
    { ...newLine(ring), qty: -1, sourceBillNo: 'XS1', sdPosOrderUniqueDto: told },
  ])
  const { detailList } = (await salesOrder()).sdPosOrderInputDto
  const code = { groupId: 0, ouId: 3, posOrderID: 0, seq: 1, skuID: 12 }
  expect(detailList.flatMap((line) => line.sdPosOrderUniqueDto)).toEqual([
    { ...code, productUniqueCode: 'R1' },
    { ...code, productUniqueCode: 'R2' },
  ])
})

test('the payments of a returned order keep their numbers, and reserve nothing again', () => {
  const back = { payTypeid: 11, amount: 50, payNum: 50, out_trade_no: '', depositRespondCode: 'H1', ofReturn: true }
  expect(asOrderPayment(back as Payment, 0)).not.toHaveProperty('storedValueRespondCode')
  const wallet = { payTypeid: 3, amount: -50, payNum: -50, out_trade_no: '', outTradeNo: 'ZF1', ofReturn: true }
  expect(asOrderPayment(wallet as Payment, 0)).toMatchObject({ outTradeNo: 'ZF1', out_trade_no: 'ZF1' })
})
