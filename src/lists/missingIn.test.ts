import { expect, test } from 'vitest'
import { openPage, storeUser } from '#test/openPage'

test.each([
  'pages/financial/advanceBalance/index',
  'pages/financial/monthlyPerformanceTarget/monthlyPerformanceTarget',
  'pages/financial/shopExpenseApp/shopExpenseAppList',
  'pages/financial/retailquery/index',
  'pages/financial/scGoodsPayment/index',
  'pages/financial/partnerProfitStatement/index',
  'pages/financial/mallFenRun/mallFenRun',
  'pages/financial/scPartnerBankManagement/index',
  'pages/writeOff/activeScanning/activeScanning',
  'pages/OperatingParameter/component/CommonComponent/CommonComponent',
  'pages/OperatingParameter/component/CommonComponent/NewCommonComponent',
  'pages/inv/procurementOrder/procurementOrderList',
  'pages/inv/demandForecast/demandForecastList',
  'pages/inv/buyOutOrder/buyOutOrderList',
  'pages/StoreTerminal/PropsAndMaterials/materialReq/materialReqList',
  'pages/StoreTerminal/PropsAndMaterials/repairOrder/repairOrderList',
  'pages/StoreTerminal/PropsAndMaterials/signForFeedback/signForFeedbackList',
  'pages/StoreTerminal/PropsAndMaterials/ShopMat/ShopMatList',
  'pages/StoreTerminal/PropsAndMaterials/cancellingApply/cancellingApplyList',
  'pages/StoreTerminal/PropsAndMaterials/cancellingApply/selectOverShop',
  'pages/BasicData/BasicMoudle/goodsData/shopDecoration/apply/index',
  'pages/Report/grouppurchase/index',
])('%s is closed to users who work for a warehouse, even if a shop has the same number', async (route) => {
  const page = await openPage(route, {
    user: storeUser,
    storage: { CurrentShop: { id: 11, name: '中心仓', stockId: 11, type: 1 }, CurrentShopID: 11 },
    replies: { 'ModuleManagement/GetButtonPermission': { Create: true } },
  })
  await expect.poll(page.text).toContain('仓库没有这项功能')
  expect(page.text()).not.toMatch(/充值|新增/)
  expect(page.requests.filter(({ fields }) => /"shopIds?":\[?11\b/.test(JSON.stringify(fields)))).toEqual([])
  page.close()
})
