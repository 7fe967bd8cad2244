import { afterEach, expect, test } from 'vitest'
import { searchParams } from '@/reports/search'
import { officeUser, openPage, storeUser } from '#test/openPage'
import './SearchPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

const open = (params: object, user = officeUser, kept: object = {}) =>
  openPage(`pages/Report/searchPages/searchPages?params=${encodeURIComponent(JSON.stringify(params))}`, {
    user,
    storage: { CurrentShop: { id: 11, name: '人民路店', code: 'S11' }, searchShowVal: kept },
    replies: {
      'BrandManagement/GetAllForSelect': {
        items: Array.from({ length: 7 }, (_, index) => ({ id: index + 1, brandName: `品牌${index + 1}` })),
        totalCount: 7,
      },
    },
  })

test.each([
  ['changesInStoreInventory', officeUser, '战区总经理 市场负责人 客户 战区 业务地区 店铺状态 店铺 商品名称或编码'],
  ['changesInStoreInventory', storeUser, '商品名称或编码'],
  ['Performancetargets', officeUser, '组织 业务地区 店铺'],
  ['retail_gros_profit_analysis', officeUser, '店铺 商品类目 品牌 商品'],
])('the search of %s offers only the filters that its user may choose', async (type, user, labels) => {
  page = await open({ type, ouId: 3 }, user)
  expect([...document.querySelectorAll('.search-rows .cell-label')].map((label) => label.textContent!.trim())).toEqual(
    labels.split(' '),
  )
})

test("a report's search begins with the brands it shows, and returns them with the added one", async () => {
  page = await open({ type: 'ProductAnalysis', ouId: 3 }, officeUser, { brandIds: [2], brandName: '品牌2' })
  await page.tap('品牌2', '品牌5')
  await page.tap('确定（2）')
  await page.tap('确定')
  expect(searchParams.get()).toMatchObject({ brandIds: [2, 5], brandName: '品牌2,品牌5' })
})

test.each([
  ['changesInStoreInventory', 1],
  ['biStoreProfitReport', null],
])('resetting the search of %s restores its initial shop status', async (type, shopStatus) => {
  page = await open({ type, ouId: 3 }, officeUser, { shopStatus: 0 })
  await page.tap('重置', '确定')
  expect(searchParams.get()).toMatchObject({ shopStatus })
})
