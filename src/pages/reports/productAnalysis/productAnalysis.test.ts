import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openPage, type Replies } from '#test/openPage'
import './AnalysisPage.vue'
import './GoodsTable.vue'
import './PartPage.vue'

const report = (method: string) => `BiProductReport/${method}`
const row = { saleAmount: 1234.5, saleRate: 0.1234, costAmount: 1000, grossMarginAmount: 234.5, grossMarginRate: 0.19 }
const rights = (ProfitDashboard: boolean) => ({ 'ModuleManagement/GetButtonPermission': { ProfitDashboard } })
const replies: Replies = {
  ...rights(true),
  [report('GetUpdateDateTime')]: null,
  [report('GetProductAnalysisInfoTotal')]: { saleAmount: 5000, qoQRate: 0.1234, yoYRate: null },
  [report('GetProductCategoryAnalysisPage')]: {
    items: Array.from({ length: 5 }, (_, index) => ({ ...row, categoryId: index, categoryName: `类目${index}` })),
  },
  [report('GetProductSpecAnalysisPage')]: { items: [{ ...row, specValueId: 7, specValueName: '驼色' }] },
  [report('GetProductAnalysisInfoTotalDayList')]: [
    { data: '2027-01-20', saleAmount: 0.1 },
    { data: '2027-01-21', saleAmount: 0.2 },
  ],
  [report('GetProductAnalysisInfoPage')]: { items: [{ ...row, productName: '大衣' }] },
  'BiProductSaleReport/GetProductInfoList': { items: [{ productName: '大衣', saleRate: 12.3 }] },
  'BrandManagement/GetAllForSelect': { items: [{ id: 2, brandCode: 'YM', brandName: '云麦' }], totalCount: 1 },
}
let page: Awaited<ReturnType<typeof openPage>>
const open = async (more: Replies = {}) =>
  (page = await openPage('pages/BIreport/POSBi/ProductAnalysis/ProductAnalysisList', {
    replies: { ...replies, ...more },
  }))
const day = (date: number, isEnd = false) =>
  new Date(2027, 0, date, ...(isEnd ? [23, 59, 59] : [0, 0, 0])).toISOString()

beforeEach(() => void vi.setSystemTime('2027-01-20T12:00:00Z'))
afterEach(() => {
  page.close()
  vi.useRealTimers()
})

test('each dimension has the same filters as the total, and an opened colour stays after a reset', async () => {
  await open()
  const today = { startTime: day(20), endTime: day(20, true) }
  const goods = { shopIds: [], brandIds: [], categoryIds: [], specValIds: [], propertyValIds: [] }
  const asked = { ouIds: [3], ...goods, ...today, dimensionId: 1, orderByIsAsc: false, skipCount: 0, maxResultCount: 5 }
  expect(page.sent(report('GetProductCategoryAnalysisPage'))[0]).toEqual(asked)
  expect(page.text()).toMatch(/环比 12% .*同比 - .*毛利率 \+19%/)
  await page.tap('筛选', '品牌', '云麦', '确定', '确定')
  const ofBrand = { ...asked, brandIds: [2] }
  expect(page.sent(report('GetProductCategoryAnalysisPage')).at(-1)).toEqual(ofBrand)
  await page.tap('颜色')
  expect(page.sent(report('GetProductSpecAnalysisPage'))).toEqual([{ ...ofBrand, specCode: 'Color' }])
  await page.tap('驼色')
  expect(page.sent(report('GetProductAnalysisInfoPage'))).toEqual([
    {
      ouIds: [3],
      ouName: '示范零售',
      ...goods,
      brandIds: [2],
      specValIds: [7],
      categorypathId: '',
      ...today,
      skipCount: 0,
      maxResultCount: 10,
    },
  ])
  expect(page.text()).toMatch(/销售金额 0.30 .*毛利率 大衣 1 1,234.50 - 12% /)
  await page.tap('筛选', '重置', '确定')
  expect(page.sent(report('GetProductAnalysisInfoPage')).at(-1)).toMatchObject({ brandIds: [], specValIds: [7] })
  await page.tap('销存对照')
  expect(page.sent('BiProductSaleReport/GetProductInfoList')[0]).toMatchObject({
    ouId: 3,
    specValueIds: [7],
    orderByType: 1,
    orderByUpOrDown: false,
    skipCount: 0,
    maxResultCount: 10,
  })
  await page.tap('排序方式', '库存数量')
  expect(page.sent('BiProductSaleReport/GetProductInfoList').at(-1)).toMatchObject({ orderByType: 3 })
  expect(page.text()).toContain('12.30%')
})

test("filters by other properties and specifications apply too, and aren't sent as the season", async () => {
  await open({
    'PropertyManagement/GetListPropertyAndValue': {
      items: [
        { propertyCode: 'Season', propertyName: '季节', basPropertyValueList: [{ id: 100, propertyValueName: '春' }] },
        { propertyCode: 'Year', propertyName: '年份', basPropertyValueList: [{ id: 400, propertyValueName: '2027' }] },
      ],
    },
    'SpecManagement/GetSpecTree': [
      {
        children: [
          { id: 1, specCode: 'Color' },
          { id: 3, specCode: 'Cup', specName: '杯型' },
        ],
      },
    ],
    'SpecValueManagement/GetSpecId': { items: [{ id: 31, specValueName: 'B 杯' }] },
  })
  await page.tap('筛选', '其他属性')
  expect(page.text()).not.toContain('春')
  await page.tap('2027', '确定', '其他规格', 'B 杯', '确定', '确定')
  expect(page.sent(report('GetProductCategoryAnalysisPage')).at(-1)).toMatchObject({
    propertyValIds: [400],
    specValIds: [31],
  })
  await page.tap('颜色', '驼色', '销存对照')
  expect(page.sent('BiProductSaleReport/GetProductInfoList')[0]).toMatchObject({
    propertyCode: '',
    propertyValueIds: [400],
    specValueIds: [7, 31],
  })
})

test("a user without the right to see profit finds none on the cards, and can't sort by it", async () => {
  await open(rights(false))
  await page.tap('颜色')
  expect(page.text()).not.toMatch(/毛利|成本/)
  await page.tap('驼色', '销存对照', '排序方式')
  expect(document.body.textContent).toContain('折扣率')
  expect(document.body.textContent).not.toMatch(/毛利|成本/)
})

test('the landscape table that is opened without goods says that it must be opened from the report', async () => {
  page = await openPage('pages/BIreport/POSBi/ProductAnalysis/base/landscapescreen', { replies })
  expect(page.text()).toContain('请从报表打开 返回')
})
