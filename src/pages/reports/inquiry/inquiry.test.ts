import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settings } from '@/api'
import { customerUser, officeUser, openPage, plain, storeUser, type Replies, type Sent } from '#test/openPage'
import './BrandPage.vue'
import './InquiryPage.vue'
import './InquiryReport.vue'
import './MarginGate.vue'

const answered = (data: unknown) => plain({ code: 200, data })
const sales = 'query/retailInquiry'
const margin = 'saleCost/saleNew'
const replies: Replies = {
  'ModuleManagement/GetModulesTree': plain([{ moduleCode: 'SalesMargin' }]),
  'ShopManagement/GetAllForSelect': { items: [{ id: 12, shopName: '湖滨店' }], totalCount: 1 },
  'query/ShopIds': answered({
    result: [
      { id: 12, shopName: '湖滨店' },
      { id: 13, shopName: '武林店' },
    ],
  }),
  [sales]: answered({
    shops: [{ shopName: '湖滨店', actualPayamount: 119.9, yoyActualPayamount: 100 }],
    series: [
      { seriesId: 4, seriesName: '都市', actualPayamount: -20, yoyActualPayamount: 80 },
      { seriesId: 5, seriesName: '户外', actualPayamount: 12_900, yoyActualPayamount: 10_000 },
    ],
    products: [],
    brands: [{ brandName: '青禾' }],
  }),
  [margin]: answered({
    retail_series: [{ seriesId: 4, seriesName: '都市', actualPayamount: 10, grossAmount: 1.2349, grossPercent: 12.3 }],
    retail_shop: [
      {
        shopId: 12,
        shopName: '湖滨店',
        actualPayamount: 10,
        grossAmount: 1,
        grossPercent: 0,
        shop_series: [{ seriesId: 7, seriesName: '户外', actualPayamount: 10, grossAmount: 1 }],
      },
    ],
  }),
}
const storage = {
  CurrentShop: { id: 11, name: '人民路店', code: 'S11' },
  ContactDetail: { id: 502, contactName: '晨光二店' },
}
let page: Awaited<ReturnType<typeof openPage>>
const open = async (
  route: string,
  { user = officeUser, more = {}, kept = {} }: { user?: typeof officeUser; more?: Replies; kept?: object } = {},
) =>
  (page = await openPage(`pages/Report/${route}`, {
    user,
    storage: { ...storage, ...kept },
    replies: { ...replies, ...more },
  }))

beforeEach(() => {
  vi.setSystemTime('2027-01-20T12:00:00Z')
  settings.chainGateway = 'https://chain.test'
})
afterEach(() => {
  page.close()
  vi.useRealTimers()
})

test('the retail inquiry compares a month with last year, and a series that fell opens its brands', async () => {
  await open('RetailInquiry/RetailInquiry')
  expect(page.sent(sales)).toEqual([
    {
      OuIds: [3],
      Sdate: '2027/01/01 00:00:00',
      Edate: '2027/01/19 23:59:59',
      ShopIds: ['12'],
      SeriesIds: [],
      IsPenetrate: false,
      IsPises: false,
    },
  ])
  expect(page.text()).toMatch(/119.90.*100.00.*19%.*都市 -20.00 80.00 -125% 户外 12,900.00 10,000.00 29%/)
  await page.tap('都市')
  expect(page.sent(sales).at(-1)).toMatchObject({
    SeriesIds: [4],
    IsPenetrate: true,
    IsPises: false,
    Edate: '2027/01/19 23:59:59',
  })
  expect(page.text()).toContain('青禾')
})

test.each(['RetailInquiry/RetailInquiry', 'SaleMargin/SaleMargin'])(
  'on the first of a month %s says from which day on there will be figures',
  async (route) => {
    vi.setSystemTime('2027-01-01T12:00:00Z')
    await open(route, { more: { [sales]: answered({}), [margin]: answered({}) } })
    page.find('01-01')
    expect(page.text()).toContain('01-02 起有数据')
    expect(page.text()).not.toMatch(/0\.00/)
    await page.tap('日报')
    expect(page.text()).not.toContain('起有数据')
  },
)

test("when a period can't be loaded, the former period stays selected with its figures", async () => {
  await open('RetailInquiry/RetailInquiry', {
    more: {
      [sales]: ({ fields }: Sent) =>
        String(fields.Sdate).startsWith('2027/01/01') ? replies[sales] : plain({ code: 500, message: '数据仓库繁忙' }),
    },
  })
  await page.tap('日报')
  expect(page.text()).toMatch(/数据仓库繁忙/)
  expect(page.find('月报').getAttribute('aria-selected')).toBe('true')
  expect(page.text()).toContain('119.90')
})

test.each([
  ['salesmen find the shops of the data warehouse', officeUser, ['12', '13']],
  ['a customer’s user those that the ERP knows for that customer', customerUser, ['12']],
  ['a store user their own', storeUser, ['11']],
])('the retail inquiry asks for the right shops: %s', async (_who, user, ShopIds) => {
  await open('RetailInquiry/salesManRetailInquiry', { user })
  expect(page.sent(sales)).toMatchObject([{ ShopIds, Sdate: '2027/01/20 00:00:00' }])
})

test('the retail inquiry asks for no figures when the organisation has no shops', async () => {
  await open('RetailInquiry/RetailInquiry', {
    more: { 'ShopManagement/GetAllForSelect': { items: [], totalCount: 0 } },
  })
  expect(page.text()).toContain('该组织没有店铺')
  expect(page.sent(sales)).toEqual([])
})

test('a margin opened from a dashboard has its company and year, and a shop lists its own series', async () => {
  page = await openPage('pages/Report/SaleMargin/SaleMargin?isHomePage=1', {
    storage: { homePageDataXy: { ouId: 31, ouName: '华东公司', goWho: 2 } },
    replies,
  })
  expect(page.sent(margin)).toEqual([
    {
      OuIds: [31],
      Sdate: new Date(2027, 0, 1).toISOString().replace('.000', ''),
      Edate: new Date(2027, 0, 19, 23, 59, 59).toISOString().replace('.000', ''),
      ShopIds: ['12'],
      SeriesIds: [],
      IsPenetrate: false,
    },
  ])
  expect(page.text()).toMatch(/合计 10 1.2349 12.34%.*毛利额：1　毛利率：-/)
  expect(page.text()).not.toContain('查询条件')
  await page.tap('湖滨店', '户外')
  expect(page.sent(margin).at(-1)).toMatchObject({ ShopIds: ['12'], SeriesIds: [7], IsPenetrate: true })
})

test("margins count goods without a series, in all shops and in each, but the series total doesn't", async () => {
  const series = { seriesName: '都市', actualPayamount: 10, grossAmount: 1.4, grossPercent: 14 }
  const whole = { actualPayamount: 15, grossAmount: 4.5, grossPercent: 30 }
  const shop = { shopId: 12, shopName: '湖滨店', ...whole, shop_series: [series] }
  await open('SaleMargin/SaleMargin', {
    more: { [margin]: answered({ retail_total: [whole], retail_series: [series], retail_shop: [shop] }) },
  })
  expect(document.querySelector('.figures')!.textContent).toMatch(/15万元.*4\.5万元.*30%/)
  expect(page.text()).toMatch(/合计 10 1\.4 14%.*毛利额：4\.5　毛利率：30%/)
})

test('the retail inquiry keeps its kind of period after a visit to the criteria page', async () => {
  await open('RetailInquiry/RetailInquiry')
  await page.tap('年报', '查询条件', '查询')
  expect(page.sent(sales).at(-1)).toMatchObject({ Sdate: '2027/01/01 00:00:00', ShopIds: ['12'] })
  expect(page.find('年报').getAttribute('aria-selected')).toBe('true')
})

test.each(['SaleMargin/SaleMargin', 'SaleMargin/component/BrandInfo/SaleBrandInfo', 'SaleMarginOu/SaleMargin'])(
  "a user without the margin's menu entry can't open it by the address %s",
  async (route) => {
    await open(route, {
      user: storeUser,
      more: { 'ModuleManagement/GetModulesTree': plain([{ moduleCode: 'Report' }]) },
    })
    expect(page.text()).toContain('您没有查看权限')
    expect(page.sent(margin)).toEqual([])
  },
)
