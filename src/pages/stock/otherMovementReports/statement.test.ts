import { afterEach, expect, test } from 'vitest'
import { openPage, storeUser } from '#test/openPage'
import { daysOf, type Period } from '@/lists'
import { effectiveTimes } from './statements'
import './StatementPage.vue'

let page: Awaited<ReturnType<typeof openPage>> | undefined
afterEach(() => page?.close())

test.each<[Period, from: string, to: string]>([
  ['today', '2026-03-01 00:00:00', '2026-03-01 09:30:00'],
  ['yesterday', '2026-02-28 00:00:00', '2026-02-28 23:59:59'],
  ['last7days', '2026-02-22 23:59:59', '2026-03-01 23:59:59'],
  ['last30days', '2026-01-30 09:30:00', '2026-03-01 09:30:00'],
])('the period %s begins and ends at the right times', (period, from, to) => {
  const now = new Date('2026-03-01 09:30:00')
  expect(effectiveTimes(daysOf(period, now), period, now)).toEqual({
    effectiveTimeStart: new Date(from),
    effectiveTimeEnd: new Date(to),
  })
})

test.each([
  ['0', '¥1,234'],
  ['4', '¥1,234.5678'],
])('with Sys0006 %s an amount reads %s', async (paraValue, text) => {
  const row = { id: 1, billCode: 'QR1', qty: 2, payAmount: 1234.56789 }
  page = await openPage('pages/inv/otherComeEnterStatement/otherComeEnterStatementList', {
    user: storeUser,
    storage: { CurrentShop: { id: 11, name: '人民路店', stockId: 21, stockName: '人民路店仓' } },
    replies: {
      'ModuleManagement/GetButtonPermission': {},
      'BasParaConfig/GetParasByCodes': ({ fields }: { fields: Record<string, unknown> }) => [
        { paraCode: 'Sys0006', paraValue: fields.isGroupMax ? paraValue : '2' },
        { paraCode: 'Sys0009', paraValue: '1' },
      ],
      'InvInReportManagement/QueryByBill': {
        pagedResultDtoList: { items: [row], totalCount: 1 },
        totalDto: { billCount: 1, qty: 2, payAmount: 1234.56789 },
      },
    },
  })
  expect(page.text().split(text)).toHaveLength(3)
})
