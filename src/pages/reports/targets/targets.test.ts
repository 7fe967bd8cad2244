import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { customerUser, officeUser, openPage, storeUser, type Replies } from '#test/openPage'
import './TargetsPage.vue'

const rowsOf = 'RptScPerformanceManagement/GetAreaShopPerformanceList'
const clerks = 'RptScPerformanceEmpManagement/GetEmpPerformanceList'
const totals = 'RptScPerformanceManagement/GetAreaShopPerformanceSumTotal'
const figures = {
  saleTarget: 1000,
  finishedPerformanceAmount: 620,
  incompletePerformanceAmount: 380,
  successRate: 62,
  contributeRate: 12.5,
}
const display = (id: number, targetId: number, targetDisplayName: string, typeId?: number) => ({
  id,
  targetId,
  targetDisplayName,
  typeId,
})
const replies: Replies = {
  'ShopManagement/GetAllForSelect': {
    items: [
      { id: 107, shopName: '宁波天一店' },
      { id: 108, shopName: '宁波鄞州店' },
    ],
  },
  'BiStoreRetailReport/GetCrmServerIsOpen': true,
  'OuManagement/GetOusByTypePage': { items: [{ id: 3, ouName: '示范零售' }] },
  'ScTargetDisplay/GetOuTargetDisplayList': [
    { targetDisplayList: [display(11, 1, '销售目标'), display(12, 2, '会员目标'), display(901, 0, '连单冲刺', 1)] },
    { targetDisplayList: [display(21, 1, '销售目标二'), display(902, 0, '新品冲刺', 1)] },
  ],
  [totals]: { sumTarget: 1000, finishedShopCount: 5, finishedShopRate: 12.5 },
  [rowsOf]: {
    items: [{ ...figures, opAreaId: 11, opAreaName: '浙江省', shopId: 102, shopName: '武林店' }],
    totalCount: 1,
  },
  [clerks]: { items: [{ ...figures, employeeName: '李子涵' }], totalCount: 1 },
}
let page: Awaited<ReturnType<typeof openPage>>
async function open(user = officeUser, more: Replies = {}, storage = {}) {
  page = await openPage('pages/BI/screen/screen', { user, storage, replies: { ...replies, ...more } })
  await page.stack.open('pages/BIreport/POSBi/Performancetargets/PerformancetargetsList')
  await page.settle()
}
const month = (first: Date, last: Date) => ({
  startTime: first.toISOString(),
  endTime: new Date(last.getTime() + 86_399_000).toISOString(),
})
const asked = {
  ouIds: [3],
  opAreaIds: [],
  shopIds: [],
  amontType: 1,
  searchType: 1,
  targetDisplayId: 0,
  isCustom: '',
  ...month(new Date(2027, 0, 1), new Date(2027, 0, 31)),
}

beforeEach(() => void vi.setSystemTime('2027-01-20T12:00:00Z'))
afterEach(() => {
  page.close()
  vi.useRealTimers()
})

test('rows and totals of the targets always have the same filters, also while the table is turned', async () => {
  await open()
  expect(page.sent(rowsOf)).toEqual([{ ...asked, operType: 2, skipCount: 0, maxResultCount: 20 }])
  expect(page.text()).toMatch(/5.00.*12.50%.*浙江省 62.00% 1,000.00/)
  await page.tap('横屏', '浙江省')
  expect([page.sent(rowsOf).at(-1), page.sent(totals).at(-1)]).toMatchObject([
    { opAreaIds: [11], operType: 3 },
    { opAreaIds: [11], opAreaName: '浙江省' },
  ])
  await page.tap('武林店')
  expect([page.sent(clerks).at(-1), page.sent(totals).at(-1)]).toMatchObject([
    { opAreaIds: [11], shopIds: [102] },
    { opAreaIds: [11], shopIds: [102] },
  ])
  const back = () => page.find('返回').click()
  back()
  await page.settle()
  back()
  await page.settle()
  expect([page.sent(rowsOf).at(-1), page.sent(totals).at(-1), !!document.querySelector('.turned')]).toMatchObject([
    { opAreaIds: [], operType: 2 },
    { opAreaIds: [], shopIds: [] },
    true,
  ])
  back()
  await page.settle()
  expect(document.querySelector('.turned')).toBeNull()
})

test('each of several organisations opens its own targets, also while the table is turned', async () => {
  await open(officeUser, {
    'OuManagement/GetOusByTypePage': { items: [31, 32].map((id) => ({ id, ouName: `公司${id}` })) },
  })
  page.replies['OuManagement/GetTreeWithOuType'] = [31, 32].map((id) => ({ id, ouName: `公司${id}`, children: null }))
  document.querySelector<HTMLElement>('.report-whose')!.click()
  await page.tap('公司31', '公司32', '保存', '横屏')
  expect(document.querySelector('.turned')!.textContent).toContain('展开组织查看明细')
  await page.tap('公司32')
  expect(page.sent(rowsOf).at(-1)).toMatchObject({ ouIds: [32] })
  expect(document.querySelector('.turned')!.textContent).toContain('浙江省')
})

test('choosing the same organisation again keeps the area and the shop that are open', async () => {
  await open(officeUser, { 'OuManagement/GetTreeWithOuType': [{ id: 31, ouName: '华东公司', children: null }] })
  const openTree = () => document.querySelector<HTMLElement>('.report-whose')!.click()
  await page.tap('浙江省')
  openTree()
  await page.tap('保存')
  expect(page.sent(totals).at(-1)).toMatchObject({ ouIds: [3], opAreaIds: [11] })
  openTree()
  await page.tap('华东公司', '保存', '武林店')
  openTree()
  await page.tap('保存')
  expect(page.sent(totals).at(-1)).toMatchObject({ ouIds: [31], shopIds: [102] })
})

test('standard targets are offered once, and each custom target by itself and with its own id', async () => {
  await open()
  await page.tap('目标类型')
  expect(document.body.textContent).toMatch(/目标类型 ?销售目标会员目标连单冲刺新品冲刺/)
  await page.tap('新品冲刺')
  for (const method of [rowsOf, totals])
    expect(page.sent(method).at(-1)).toMatchObject({ searchType: 0, targetDisplayId: 902, isCustom: 1 })
  page.replies['ScTargetDisplay/GetOuTargetDisplayList'] = [{ targetDisplayList: [display(11, 1, '销售目标')] }]
  page.replies['OuManagement/GetTreeWithOuType'] = [{ id: 31, ouName: '华东公司', children: null }]
  document.querySelector<HTMLElement>('.report-whose')!.click()
  await page.tap('华东公司', '保存')
  expect([page.sent(totals).at(-1), page.find('目标类型').textContent]).toMatchObject([
    { ouIds: [31], targetDisplayId: 902 },
    '新品冲刺',
  ])
  page.close()
  await open(officeUser, { 'BiStoreRetailReport/GetCrmServerIsOpen': false })
  await page.tap('目标类型')
  expect(document.body.textContent).toMatch(/目标类型 ?销售目标$/)
})

test('a customer only sees their own shops, whatever is chosen; without any shop nothing is requested', async () => {
  const ContactDetail = { id: 501, contactCode: 'KH501', contactName: '晨光服饰商行' }
  await open(customerUser, {}, { ContactDetail })
  expect([page.sent(totals), page.sent(rowsOf)]).toMatchObject([[{ shopIds: [107, 108] }], [{ shopIds: [107, 108] }]])
  page.close()
  await open({ ...customerUser, userId: 9 }, { 'ShopManagement/GetAllForSelect': { items: [] } }, { ContactDetail })
  expect([page.sent(totals), page.sent(rowsOf), page.text().includes('当前用户没有店铺')]).toEqual([[], [], true])
})

test('the search of the targets begins with the shown period, and a store user stays in their shop', async () => {
  await open(storeUser, {}, { CurrentShop: { id: 11, name: '人民路店', code: 'S11' } })
  await page.tap('上月', '筛选', '确定')
  const lastMonth = month(new Date(2026, 11, 1), new Date(2026, 11, 31))
  expect(page.sent(rowsOf).at(-1)).toMatchObject({ ...lastMonth, shopIds: [11], operType: 3 })
  await page.tap('筛选', '重置', '近一月', '确定')
  expect(page.sent(totals).at(-1)).toMatchObject({
    ...month(new Date(2026, 11, 20), new Date(2027, 0, 20)),
    ouIds: [3],
    shopIds: [11],
  })
})

test('the landscape table of the targets begins with the level and the areas that were shown', async () => {
  const params = {
    ouIds: [31],
    ouName: '华东公司',
    opAreaIds: [11],
    searchType: 2,
    ...month(new Date(2026, 11, 1), new Date(2026, 11, 31)),
  }
  page = await openPage('pages/BI/screen/screen', { replies })
  const record = encodeURIComponent(JSON.stringify({ tableType: 'isCus_cus', params }))
  await page.stack.open(`pages/BIreport/POSBi/Performancetargets/base/landscapescreen?params=${record}`)
  await page.settle()
  const { ouName: _name, ...fields } = params
  expect(page.sent(rowsOf)).toMatchObject([{ ...fields, operType: 3 }])
  await page.tap('武林店')
  expect(page.sent(clerks)).toMatchObject([{ shopIds: [102] }])
})
