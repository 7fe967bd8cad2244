import { beforeEach, expect, test } from 'vitest'
import { playBackEnd } from '#test/backEnd'
import { storage } from '#test/storage'
import { state } from '@/store'
import { checkout } from '../sale/checkout'
import { posSale, sale } from '../sale/state'
import { giveMoneyBack } from './refunds'

beforeEach(() => storage.set('apiUrl', { baseIP: 'https://erp.test' }))

test.each([
  ['all that was paid', 80, 8000],
  ['what comes back, where an order of another till has not noted the rest', undefined, 5000],
])('a part of a wallet’s payment goes back out of %s', async (_what, orgAmount, orderAmount) => {
  const backEnd = playBackEnd({
    'APIParameter/CheakPayFastPayDetailInfo': [],
    'PayManagementGather/PayRefund': { code: 0 },
    'SdPosOrder/UpdateRefundFailedOder': null,
  })
  Object.assign(state, { posLogin: { counterId: 1 } })
  const payment = { payTypeId: 16, outTradeNo: 'ZF1', orgAmount }
  Object.assign(sale, posSale(), { returnGoodsDatas: { billCode: 'XS1', payList: [payment], detailList: [] } })
  const sent = { sdPosOrderInputDto: { billCode: 'XS2', scPayList: [{ ...payment, seq: 1, amount: -50 }] } }
  checkout.order = { billCode: 'XS2', sent } as never
  await giveMoneyBack((_key, text) => text)
  expect(backEnd.sent('PayManagementGather/PayRefund')).toMatchObject([{ refundAmount: 5000, orderAmount }])
})
