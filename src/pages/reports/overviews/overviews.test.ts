import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { customerUser, officeUser, openPage, plain, refused, type Replies } from '#test/openPage'
import './CompanyPage.vue'
import './SalesPage.vue'
import { partsOf } from './sales'

let page: Awaited<ReturnType<typeof openPage>>
const open = async (route: string, replies: Replies, user = officeUser, storage = {}) =>
  (page = await openPage(route, { user, storage, replies }))
beforeEach(() => void vi.setSystemTime('2027-01-20T12:00:00Z'))
afterEach(() => {
  page.close()
  vi.useRealTimers()
})
const today = {
  dateTimeStart: new Date(2027, 0, 20).toISOString(),
  dateTimeEnd: new Date(2027, 0, 20, 23, 59, 59).toISOString(),
}

test("the overview begins with today's retail and wholesale, and keeps them if a request fails", async () => {
  const method = 'BossFlagshipManagement/SearchFlagShipSale'
  let isDown = false
  await open('pages/BI/seGrossSales/seGrossSales?ouIds=[3]&ouName=A%26B&topIndex=2', {
    [method]: () => (isDown ? refused('服务繁忙') : { totalAmount: 1234.5, posAmount: 1300, moreAmount: -65.5 }),
  })
  expect(page.sent(method)).toEqual([{ route: 'seGrossSales', ouIds: [3], ...today }])
  isDown = true
  await page.tap('本月')
  await page.settle()
  expect(document.body.textContent).toMatch(/2027.*A&B|A&B/)
  expect(document.body.textContent).toMatch(/1,234.50元.*1,300.00.*-65.50/)
  expect(document.body.textContent).toContain('服务繁忙')
})

test("the overview of all shops shows long periods in thousands, and only the user's own modules", async () => {
  const module = (moduleCode: string, ...childNodes: object[]) => ({
    id: 1,
    moduleCode,
    moduleName: moduleCode,
    systemId: 35,
    childNodes,
  })
  const plate = 'BossExclusivePlateManagement'
  await open(
    'pages/BI/comprehensiveAnalysis/comprehensiveAnalysis?ouIds=[3]',
    {
      'ModuleManagement/GetModulesTree': plain([
        module('APPBI', module('companyBI', module('group', module('BIStoreAnalysis')))),
      ]),
      [`${plate}/SalesAmountForShopType`]: { directAmount: 123456, franchiseAmount: 4, onlineAmount: 0 },
      [`${plate}/SerchShopCount`]: { businessCount: 1046, decorateCount: 2, closeCount: 0 },
      [`${plate}/SearchShopDataDetails`]: {
        items: [
          {
            opAreaId: 1,
            opAreaName: '华东战区',
            generalManager: '林建国',
            province: '浙江省',
            shopCount: 2,
            openingDate: '3000-12-31T00:00:00Z',
          },
        ],
        totalCount: 1,
      },
    },
    { ...customerUser, userType: 2 },
    { ContactDetail: { id: 502, contactCode: 'K', contactName: 'K' } },
  )
  expect(page.sent(`${plate}/SerchShopCount`)).toEqual([
    { ouIds: [3], route: 'BIStoreAnalysis', customerSupplierId: 502 },
  ])
  expect(document.body.textContent).toContain('123,460.00元')
  expect(page.text()).not.toContain('门店目标')
  await page.tap('本月')
  expect(document.body.textContent).toMatch(/123.46千元直营店123.46加盟店0/)
  expect(page.sent(`${plate}/SerchShopCount`)).toHaveLength(1)
  await page.tap('更多期间', '昨日', '确定')
  expect(document.body.textContent).toContain('123,460.00元')
  await page.tap('装修门店')
  expect(page.sent(`${plate}/SearchShopDataDetails`)).toEqual([
    { ouIds: [3], searchType: 2, skipCount: 0, maxResultCount: 25, route: 'BIStoreAnalysis', customerSupplierId: 502 },
  ])
  expect(page.text()).toMatch(/装修门店明细.*1 华东战区 林建国 浙江省 2/)
})

test('the chart divides retail within its own segment, and a channel with net returns has no share', () => {
  const t = (_key: string, text: string) => text
  const shares = (...scores: number[]) => ({
    saleFxList: ['批销', '零售', '线下', '线上'].map((fxName, index) => ({ fxName, fxScore: scores[index] })),
  })
  const outer = (...scores: number[]) => partsOf(shares(...scores), t).outer.map(({ value, share }) => [value, share])
  expect(outer(20, 80, 75, 25)).toEqual([
    [20, 100],
    [60, 75],
    [20, 25],
  ])
  expect(outer(-5, 100, 100, 0)).toEqual([
    [0, 0],
    [100, 100],
    [0, 0],
  ])
})
