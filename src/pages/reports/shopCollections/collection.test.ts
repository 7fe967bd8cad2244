import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settings } from '@/api'
import { customerUser, officeUser, openPage, plain, storeUser, type Replies, type Sent } from '#test/openPage'
import { storage } from '#test/storage'
import './CollectionPage.vue'
import './CollectionReport.vue'

const shops = 'ShopManagement/GetAllForSelect'
const figures = 'day_sale/day_sale_reconcile'
const row = (id: number) => ({ id, shopName: `${id} 店`, operatingStatus: id % 2 ? 2 : 3 })
const answered = (data: unknown) => plain({ code: 200, data })
const replies: Replies = {
  [shops]: { items: [row(11), row(12)], totalCount: 300 },
  'day_sale/payment': answered([
    { paymentCode: 'A', paymentName: '现金' },
    { paymentCode: 'B', paymentName: '微信' },
  ]),
  [figures]: answered([
    { shopName: '11 店', actualPayamount: '10.10', payment: [{ paymentCode: 'A', amount: '10.10' }] },
    {
      shopName: '12 店',
      actualPayamount: 20.2,
      payment: [
        { paymentCode: 'A', amount: 20.2 },
        { paymentCode: 'X', amount: 9 },
      ],
    },
  ]),
}
let page: Awaited<ReturnType<typeof openPage>>
const open = async (user = officeUser, more: Replies = {}) =>
  (page = await openPage('pages/Report/storeCollectionAnalysis/index', {
    user,
    storage: {
      CurrentShop: { id: 11, name: '人民路店', code: 'S11' },
      ContactDetail: { id: 502, contactName: '晨光二店' },
    },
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

test('collections are summed by payment method, and the page says if not all shops are included', async () => {
  await open()
  const first = {
    routeName: 'singleStoreDaySales',
    ouIdList: [3],
    customerSupplierId: 0,
    SearchKey: '',
    shopTypeid: 0,
    opAreaIds: [],
    SkipCount: 0,
    MaxResultCount: 100,
    status: -1,
  }
  expect(page.sent(shops)).toEqual([first, { ...first, SkipCount: 2 }])
  expect(page.sent(figures)).toEqual([
    {
      OuIds: [3],
      Sdate: new Date(2027, 0, 20).toISOString(),
      Edate: '2027-01-20T12:00:00.000Z',
      ShopIds: ['11', '12'],
    },
  ])
  expect(page.text()).toMatch(/只含前 2 家店铺.*现金 ¥30.30 微信 ¥0.00/)
})

test("confirming the shops without a change keeps all of them, also those that aren't loaded yet", async () => {
  const all = Array.from({ length: 250 }, (_, index) => row(index + 1))
  await open(officeUser, {
    [shops]: ({ fields: { SkipCount, MaxResultCount } }: Sent) => ({
      items: all.slice(Number(SkipCount), Number(SkipCount) + Number(MaxResultCount)),
      totalCount: 250,
    }),
  })
  await page.tap('250 家店铺', '确定')
  expect(page.sent(figures).at(-1)?.ShopIds).toHaveLength(250)
  expect(page.text()).not.toContain('只含前')
  await page.tap('250 家店铺', '全选', '全选', '确定')
  expect(page.text()).toContain('只含前 100 家店铺')
  await page.tap('100 家店铺', '确定')
  expect(page.text()).toContain('只含前 100 家店铺')
})

test('a user whose organisation has no shops can choose another organisation', async () => {
  await open(officeUser, {
    [shops]: ({ fields }: Sent) => ({ items: (fields.ouIdList as number[])[0] === 31 ? [row(11)] : [], totalCount: 0 }),
    'OuManagement/GetTreeWithOuType': [{ id: 31, ouName: '华东公司', children: null }],
  })
  expect([page.text(), page.sent(figures)]).toEqual([expect.stringContaining('该组织没有店铺'), []])
  await page.tap('换个组织', '华东公司')
  expect(page.sent(figures)).toMatchObject([{ OuIds: [31], ShopIds: ['11'] }])
})

test("ticked shops stay ticked unless they aren't offered, and at least one shop is needed", async () => {
  await open(officeUser, {
    [shops]: ({ fields }: Sent) => ({
      items: fields.SkipCount ? [] : [{ id: 9, shopName: '筹备店', operatingStatus: 1 }, row(12), row(11)],
      totalCount: 3,
    }),
  })
  await page.tap('3 家店铺')
  expect(page.text()).toMatch(/11 店.*12 店.*确定（2）/)
  await page.tap('重置', '确定')
  expect(page.text()).toContain('请先勾选！')
  await page.tap('12 店', '确定')
  expect(page.sent(figures).at(-1)).toMatchObject({ ShopIds: ['12'] })
})

test.each([
  ['a store user their shop', storeUser, ['11']],
  ['a customer their own shops', customerUser, ['12']],
])('collections show %s, whatever the criteria say', async (_who, user, ShopIds) => {
  const storeQueryCriteriaData = { ouId: 3, ouName: '示范零售', shopIds: ['12', '99'], shopNames: ['a', 'b'] }
  page = await openPage('pages/Report/storeCollectionAnalysis/index?isCome=1', {
    user,
    storage: {
      storeQueryCriteriaData,
      CurrentShop: { id: 11, name: '人民路店', code: 'S11' },
      ContactDetail: { id: 502, contactName: '晨光二店' },
    },
    replies,
  })
  expect(page.sent(figures)).toMatchObject([{ ShopIds }])
})

test('the criteria page refuses a period that is too long, and opens the report for a shorter one', async () => {
  const criteria = {
    ouId: 3,
    ouName: '示范零售',
    shopIds: ['11'],
    shopNames: ['11 店'],
    startTime: '2027-01-01T00:00:00.000Z',
    endTime: '2027-02-01T12:00:00.000Z',
    selectTime: '月报',
  }
  page = await openPage('pages/Report/storeQueryCriteria/index', {
    storage: { storeQueryCriteriaData: criteria },
    replies,
  })
  await page.tap('查询')
  expect(page.text()).toContain('时间跨度最长为31天,请重新选择')
  await page.tap('示范零售')
  expect(storage.get('selectSetting')).toMatchObject({ ticked: [3] })
  page.close()
  page = await openPage('pages/Report/storeQueryCriteria/index', {
    storage: { storeQueryCriteriaData: { ...criteria, endTime: '2027-02-01T11:00:00.000Z' } },
    replies,
  })
  await page.tap('查询')
  expect(page.sent(figures)).toMatchObject([
    { Sdate: criteria.startTime, Edate: '2027-02-01T11:00:00.000Z', ShopIds: ['11'] },
  ])
})

test('closed shops can be left out after all shops were chosen, but not after all that a search has found', async () => {
  page = await openPage('pages/Report/storeQueryCriteria/index', {
    storage: { storeQueryCriteriaData: { ouId: 3, ouName: '示范零售', shopIds: ['11'], shopNames: ['11 店'] } },
    replies: {
      [shops]: ({ fields }: Sent) => {
        const items = [row(11), row(12)].filter(({ shopName }) => shopName.includes(String(fields.SearchKey)))
        return { items, totalCount: items.length }
      },
    },
  })
  await page.tap('11 店')
  await page.type('请录入查询信息', '12')
  await vi.waitFor(() => expect(page.sent(shops).at(-1)).toMatchObject({ SearchKey: '12' }))
  await page.tap('12 店', '确定')
  expect(page.text()).not.toContain('是否显示停用店铺')
  await page.tap('12 店,11 店', '确定')
  expect(page.text()).toContain('是否显示停用店铺')
})
