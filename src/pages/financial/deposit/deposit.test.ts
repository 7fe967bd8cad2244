import { expect, test } from 'vitest'
import { openPage } from '#test/openPage'
import './PaidPage.vue'
import './RechargeList.vue'
import './TopupPage.vue'

const offer = { activityId: 2, activityName: '千元有礼', rechargeAmount: 1000, presentAmount: 20 }
const folder = 'pages/financial/advanceBalance'
test.each([
  ['was paid before a reload leads to its result', { id: 7 }, 1, 'topupresult'],
  ['was ordered and is not paid stands among the records', { id: 7 }, 0, 'rechargeRecord'],
  ['had no answer is looked for in the records', {}, 0, 'rechargeRecord'],
])('nothing more is ordered while a top-up is open: what %s', async (_name, openRecharge, payStatus, route) => {
  const page = await openPage(`${folder}/topup`, {
    storage: { topupData: { ouId: 3, shopId: 13, shopName: '合伙人店' }, openRecharge },
    replies: { 'ScShopRecharge/GetActivities': [offer], 'ScShopRecharge/Get': { ...offer, id: 7, payStatus }, 'ScShopRecharge/GetAll': { items: [], totalCount: 0 } },
  })
  await page.settle()
  expect(page.stack.top?.route).toBe(`${folder}/${route}`)
  page.close()
})
