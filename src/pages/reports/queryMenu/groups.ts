import type { Text } from '@/api'

/** The menu of 查询, by module codes. Modules that the user doesn't have, or that have no page yet, are left out. */
export const groups: { title: Text; codes: string[] }[] = [
  {
    title: ['salesReports', '销售'],
    codes: [
      'biReportDay',
      'appRetailAnlyize',
      'retailAnalysisSalesPerson',
      'retailAnalysisSalesProvinceManager',
      'Retailquery',
      'singleStoreDaySales',
      'singleStoreMonthlySales',
    ],
  },
  {
    title: ['moneyReports', '收款与利润'],
    codes: [
      'storeCollectionAnalysis',
      'appshopactualreceipt',
      'SalesMargin',
      'salesMarginOrg',
      'biStoreProfitReport',
      'biExpenseReport',
    ],
  },
  {
    title: ['stockReports', '库存与商品'],
    codes: [
      'availableInventoryReport',
      'storeInventoryInquiry',
      'changesInStoreInventory',
      'invAccountsChart',
      'inventoryCheck',
      'onlyCode',
    ],
  },
  {
    title: ['orderReports', '订单与会员'],
    codes: [
      'orderTrackingReport',
      'buyoutOrderTracking',
      'buyoutBalance',
      'grouppurchaseReport',
      'outstockSales',
      'supplyPriceQuery',
      'memberInquiry',
      'PointsRedemptionRecord',
      'shortageIntention',
    ],
  },
]
