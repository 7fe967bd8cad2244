import { expect, test } from 'vitest'
import { openPage } from '#test/openPage'
import './PaidPage.vue'
import './RechargeList.vue'
import './TopupPage.vue'

const offer = { activityId: 2, activityName: '千元有礼', rechargeAmount: 1000, presentAmount: 20 }
const folder = 'pages/financial/advanceBalance'
test.each([
  ['was paid before a reload leads to its result', 13, { id: 7 }, 1, 'topupresult'],
  ['was ordered and is not paid stands among the records', 13, { id: 7 }, 0, 'rechargeRecord'],
  ['had no answer is looked for in the records', 13, {}, 0, 'rechargeRecord'],
  ['another shop has open stays open there', 12, {}, 0, 'topup'],
])('nothing more is ordered while a top-up is open: what %s', async (_name, shopId, open, payStatus, route) => {
  const page = await openPage(`${folder}/topup`, {
    storage: { topupData: { ouId: 3, shopId: 13, shopName: '合伙人店' }, [`openRecharge:${shopId}`]: open },
    replies: {
      'ScShopRecharge/GetActivities': [offer],
      'ScShopRecharge/Get': { ...offer, id: 7, payStatus },
      'ScShopRecharge/GetAll': { items: [], totalCount: 0 },
    },
  })
  await page.settle()
  expect(page.stack.top?.route).toBe(`${folder}/${route}`)
  page.close()
})
