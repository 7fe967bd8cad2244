import { expect, test } from 'vitest'
import { openPage } from '#test/openPage'
import { pageAddress } from '@/platform'
import './ProfitPage.vue'

test('two expenses of one name keep their own amounts', async () => {
  const shopRegisterAmountDto = [3200.5, 812.25].map((amortizedAmount) => ({
    expenseItemName: '其它',
    amortizedAmount,
    amount: 9000,
  }))
  const page = await openPage(
    pageAddress('/pages/financial/partnerProfitStatement/index', {
      data: { ouId: 3, shopId: 13, shopName: '滨江店', year: '2026', moth: 11 },
    }),
    {
      replies: {
        'ScPartnerProfit/GetAppMonthData': [{ date: '2026', node: [11] }],
        'ScPartnerProfit/GetPartnerProfit': { shopRegisterAmountDto },
      },
    },
  )
  await page.settle()
  expect(page.text()).toMatch(/3,200\.5.*812\.25/s)
  page.close()
})
