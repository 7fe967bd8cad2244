import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { officeUser, openPage, type Replies } from '#test/openPage'
import '../RankingPage.vue'
import './ChannelPage.vue'

const plate = (name: string) => `BossExclusivePlateManagement/${name}`
const amounts = {
  payment: 1234.567,
  surplus_payment: 10,
  down_payment: 0,
  full_payment: 5,
  return_qty: 3,
  return_amount: 20,
}
const replies: Replies = {
  [plate('SearchClass')]: [{ classId: 3, className: '外套' }],
  [plate('SearchWholesaleSalesDetails')]: { billCount: 2, payamount: 99.5, paidQty: 1, paidAmount: 0.004 },
  [plate('WholesaleSalesoOpareaRank')]: {
    items: [
      { ...amounts, opAreaId: 1, opAreaName: '华东战区' },
      { ...amounts, opAreaId: 0, opAreaName: '未分区' },
    ],
    totalCount: 2,
  },
  [plate('WholesaleSalesoAdareaRank')]: { items: [{ ...amounts, adAreaId: 11, adAreaName: '浙江省' }], totalCount: 1 },
  [plate('WholesaleSalesoShopRank')]: {
    items: [
      { ...amounts, shopId: 0, shopName: '没有店铺的客户' },
      { ...amounts, shopId: 106, shopName: '晨光服饰商行' },
    ],
    totalCount: 2,
  },
}
let page: Awaited<ReturnType<typeof openPage>>
const open = async (route: string) => (page = await openPage(`pages/BI/${route}`, { user: officeUser, replies }))
beforeEach(() => void vi.setSystemTime('2027-01-20T12:00:00Z'))
afterEach(() => {
  page.close()
  vi.useRealTimers()
})
const today = {
  ouIds: [3],
  dateTimeStart: new Date(2027, 0, 20).toISOString(),
  dateTimeEnd: new Date(2027, 0, 20, 23, 59, 59).toISOString(),
  dateType: 1,
}

test("wholesale leads from a class of goods to today's customers, and one without a shop won't open", async () => {
  await open('channelPages/channelPages?obj={"ouIds":[3],"ouName":"A"}')
  await page.tap('外套')
  expect(page.sent(plate('SearchWholesaleSalesDetails'))).toEqual([
    { ...today, classId: 0, route: 'channelPages' },
    { ...today, classId: 3, route: 'channelPages' },
  ])
  await page.tap('退货订单', '未分区', '华东战区')
  const asked = { ...today, classId: 3, contentType: 3, skipCount: 0, maxResultCount: 25 }
  expect(page.sent(plate('WholesaleSalesoOpareaRank'))).toEqual([{ ...asked, route: 'channelAmount' }])
  expect(page.sent(plate('WholesaleSalesoAdareaRank'))).toEqual([
    { ...asked, route: 'BI_wholesaleSalesReturn', opareaId: 1 },
  ])
  expect(page.text()).toContain('华东战区——退货明细')
  await page.tap('浙江省')
  expect(page.sent(plate('WholesaleSalesoShopRank'))).toEqual([
    { ...asked, route: 'BI_wholesaleSalesReturn', opareaId: 1, adareaId: 11 },
  ])
  await page.tap('没有店铺的客户')
  expect(page.stack.top?.route).toBe('pages/BI/channelAmount/shopPage')
})

test('wholesale payments can be filtered by class of goods, and amounts are cut to whole cents', async () => {
  await open('wholesaleSalesReturn/opareaPage?obj={"ouIds":[3],"ouName":"A"}')
  await page.tap('外套')
  expect(page.sent(plate('WholesaleSalesoOpareaRank')).at(-1)).toMatchObject({ classId: 3, contentType: 2 })
  expect(page.text()).toMatch(/批销回款.*业务地区\(元\) 剩余待付款.*华东战区 10.00 0 5.00/)
  page.close()
  await open('channelAmount/opareaPage?obj={"ouIds":[3],"contentType":1}')
  expect(page.text()).toContain('华东战区 1,234.56 0 5.00')
})

test('the wholesale report that is opened from the home page begins with the period shown there', async () => {
  await open('seWholesaleSales/seWholesaleSales?topIndex=2')
  expect(page.sent(plate('SearchWholesaleSalesDetails'))).toMatchObject([
    { dateTimeStart: new Date(2027, 0, 1).toISOString() },
  ])
})
