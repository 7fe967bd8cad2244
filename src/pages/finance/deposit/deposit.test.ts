import { afterEach, expect, test } from 'vitest'
import { noConnection, openPage, refused, storeUser } from '#test/openPage'
import { storage } from '#test/storage'
import './DepositPage.vue'
import './PaidPage.vue'
import './RechargeList.vue'
import './TopupPage.vue'

const offer = { activityId: 2, activityName: '千元有礼', rechargeAmount: 1000, presentAmount: 20 }
const folder = 'pages/financial/advanceBalance'
const ordered = { ...offer, id: 7, billCode: 'CZ7', payStatus: 0, payUrl: 'https://pay.test/7' }

let page: Awaited<ReturnType<typeof openPage>>
const open = async (note?: object, more: object = {}, shopId = 13) => {
  page = await openPage(`${folder}/topup`, {
    storage: {
      topupData: { ouId: 3, shopId, shopName: '合伙人店' },
      ...(note && { 'attempt:topup:13': { note, at: Date.now() } }),
    },
    replies: {
      'ScShopRecharge/GetActivities': [offer],
      'ScShopRecharge/Get': ordered,
      'ScShopRecharge/GetAll': { items: [], totalCount: 0 },
      'ScShopRecharge/Create': ordered,
      ...more,
    },
  })
  await page.settle()
}
afterEach(() => page.close())
const created = () => page.sent('ScShopRecharge/Create').length

test('a top-up that was paid before a reload shows its result', async () => {
  await open({ ...offer, known: [], order: ordered }, { 'ScShopRecharge/Get': { ...ordered, payStatus: 1 } })
  expect(page.stack.top?.route).toBe(`${folder}/topupresult`)
})

test.each([0, 2, 9])(
  'a top-up with status %i can still be paid, and must be given up before another begins',
  async (payStatus) => {
    await open({ ...offer, known: [], order: ordered }, { 'ScShopRecharge/Get': { ...ordered, payStatus } })
    expect(() => page.find('千元有礼')).toThrow()
    page.find('继续支付')
    await page.tap('放弃，重新充值')
    expect(page.text()).toContain('仍会到账')
    await page.tap('放弃', '千元有礼', '支付 ¥1,000.00')
    expect(created()).toBe(1)
  },
)

test('no second top-up can be ordered while the network is gone', async () => {
  await open({ ...offer, known: [], order: ordered }, { 'ScShopRecharge/Get': noConnection() })
  expect(() => page.find('千元有礼')).toThrow()
  expect(page.text()).toContain('¥1,000.00')
  page.find('继续支付')
})

test('a top-up ordered without an answer is found among the new ones, and not ordered again', async () => {
  await open(undefined, {
    'ScShopRecharge/Create': () => {
      page.replies['ScShopRecharge/GetAll'] = { items: [ordered], totalCount: 1 }
      return noConnection()
    },
  })
  await page.tap('千元有礼', '支付 ¥1,000.00')
  page.find('继续支付')
  expect([created(), storage.get('attempt:topup:13')]).toMatchObject([1, { note: { order: { id: 7 } } }])
})

test('another shop’s open top-up isn’t shown', async () => {
  await open({ ...offer, known: [], order: ordered }, {}, 12)
  page.find('千元有礼')
})

test.each([
  ['the user may not see it', '您没有该功能的权限'],
  ['it no longer exists', '单据不存在或已被删除'],
])('a refused page about a deposit shows the reason and only the way back: %s', async (_case, words) => {
  const no = refused(words)
  page = await openPage(`${folder}/index`, {
    user: storeUser,
    storage: { CurrentShop: { id: 13, name: '合伙人店' } },
    replies: { 'ScShopRecharge/GetShopDeposit': no, 'ScShopDepositDayb/GetDepositDaybDtlList': no },
  })
  await page.settle()
  expect(page.text()).toContain(`${words} 返回`)
  expect(page.text()).not.toMatch(/充值|重试/)
})
