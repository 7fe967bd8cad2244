import { beforeAll, expect, test } from 'vitest'
import { createServer } from '../../app'
import { money, total } from '../engine/views'
import { signIn, type Ask } from '../testing'
import { createOrder } from '../till/createOrder'
import { dateOf, dayAt, dayOf, lastDate } from '../world/clock'
import { days } from './spans'

// eslint-disable-next-line @typescript-eslint/no-explicit-any -- each report has an answer of its own
type Answer = any

/** The period includes some days with till sales, even on the first of a month. */
const { year, month } = dateOf(dayOf(Date.now()) - 5)
const span = days(dayAt(year, month, 1), dayAt(year, month, lastDate(year, month)))
const [from, until] = [span.from, span.until].map((at) => new Date(at).toISOString())
const every = { skipCount: 0, maxResultCount: 9999 }
const bi = { dateTimeStart: from, dateTimeEnd: until, shopId: 11, dateTypeId: 2, ...every }
const flagship = { ...bi, ouAreas: [{ ouId: 3, areaId: 0 }] }
const shop = { ouId: 3, shopId: 11, ...every }
const slots = { ...shop, startTime: from, endTime: until }
const ofMonth = { ...shop, year, month }
const shops = { ouIds: [3], shopIds: [11], ...every }
const query = { ...shops, billDateStart: from, billDateEnd: until }
const warehouse = { OuIds: [3], ShopIds: ['11'], Sdate: from, Edate: until }

const sum = (field: string) => (answer: Answer) => total(answer.items ?? answer, field)
const field = (name: string) => (answer: Answer) => answer[name]

/** Every report, and where it shows what was sold. Add a line for each new report. */
const reports: [path: string, question: object, amountOf: (answer: Answer) => number][] = [
  ['report:StoreEndManagement/SalesSummaryDetails', bi, field('totalAmount')],
  ['report:StoreEndManagement/SalesOverviewByWeek', bi, sum('performanceAmount')],
  ['report:StoreEndManagement/SalesOverviewList', bi, sum('actualPayamount')],
  ['report:StoreEndManagement/ReturnGoodsOverviewList', bi, sum('payamount')],
  ['report:StoreEndManagement/ShopTargetHomeTotal', bi, field('performanceAmount')],
  ['report:StoreEndManagement/ShopTargetList', bi, sum('totalPayAmount')],
  ['report:StoreEndManagement/PayTypeTotal', bi, field('totalPayamount')],
  ['report:StoreEndManagement/SearchStoreEffectiveness', bi, field('payAmount')],
  ['report:StoreEndManagement/StoreEffectOverviewByCategory', bi, sum('actualPayamount')],
  ['report:StoreEndManagement/StoreEffectOverviewByBrand', bi, sum('actualPayamount')],
  ['report:StoreEndManagement/MemberSalesTotal', bi, field('actualPayamount')],
  ['report:StoreEndManagement/MemberSalesByWeek', bi, sum('actualPayamount')],
  ['report:StoreEndManagement/EmployyeDetailsList', bi, sum('payamount')],
  ['report:StoreEndManagement/ProductSalesList', bi, sum('payamount')],
  ['report:BossFlagshipManagement/SearchFlagShipProfile', { ...bi, ouIds: [3, 31, 311] }, field('retailAmount')],
  [
    'report:BossExclusivePlateManagement/SalesAmountForShopType',
    bi,
    ({ directAmount, franchiseAmount, onlineAmount }) => directAmount + franchiseAmount + onlineAmount,
  ],
  ['report:BossFlagshipManagement/SearchFlagShipSale', bi, field('posAmount')],
  [
    'report:BossFlagshipManagement/SearchFlagShipSale',
    bi,
    ({ data }) => data[0].qsAmounts.reduce((all: number, amount: number) => all + amount, 0),
  ],
  ['report:BossExclusivePlateManagement/SearchSalesTarget', bi, field('totalPayAmount')],
  ['report:BossExclusivePlateManagement/SearchHumanEffectDetails', bi, sum('payamount')],
  ['report:BossExclusivePlateManagement/PhysicalShopDataDetails', bi, sum('payamount')],
  ['report:BossExclusivePlateManagement/SearchSalesTargetDetailsByOp', bi, sum('payamount')],
  ['report:BossExclusivePlateManagement/SearchSalesTargetDetails', { ...bi, opAreaId: 11 }, sum('payamount')],
  ['report:BossExclusivePlateManagement/EmployyeDetails', bi, sum('actualPayamount')],
  ['report:BossFlagshipManagement/SearchFlagShipPosSale', flagship, sum('saleAmount')],
  [
    'report:BossFlagshipManagement/SearchFlagShipTopSale',
    flagship,
    ({ areaList }) => total(areaList.items, 'areaSaleAmount'),
  ],
  [
    'report:BossFlagshipManagement/SearchFlagShipTopAreaShopSale',
    { ...flagship, ouAreas: [{ ouId: 3, areaId: 11 }] },
    ({ storeList }) => total(storeList.items, 'storeSaleAmount'),
  ],
  [
    'report:BossFlagshipManagement/SearchFlagShipPosShopSale',
    flagship,
    ({ storeList }) => total(storeList.items, 'storeSaleAmount'),
  ],
  ['retailreport:BiStoreTimeSlotReport/GetBiStoreTimeOuTotal', slots, field('saleAmount')],
  ['retailreport:BiStoreTimeSlotReport/GetBiStoreTimeSlotReport', slots, sum('payamount')],
  [
    'retailreport:BiStoreTimeSlotReport/GetBiStoreTimeSlotReport',
    { ...slots, dimensionId: 2, startTimeValue: 0, endTimeValue: 24 },
    sum('payamount'),
  ],
  ['retailreport:BiStoreTimeSlotReport/GetBiStoreDayOrMonthReport', slots, sum('payamount')],
  ['retailreport:BiStoreTimeSlotReport/GetBiStoreDayOrMonthReport', { ...slots, isMonth: true }, sum('payamount')],
  ['retailreport:BiStoreTimeSlotReport/GetBiStoreWeetReport', ofMonth, sum('payamount')],
  ['retailreport:BiStoreTimeSlotReport/GetBiStoreDayOrWeetDtlReport', ofMonth, sum('payamount')],
  ['retailreport:BiStoreRetailReport/GetTradeInfo', ofMonth, field('monthActualPayamount')],
  ['retailreport:BiStoreRetailReport/GetShopTargetFirst', ofMonth, field('performanceAmount')],
  ['retailreport:BiStoreRetailReport/GetShopPerformanceInfo', ofMonth, sum('performanceAmount')],
  ['retailreport:BiStoreRetailReport/GetShopBrandPerformance', ofMonth, sum('performanceAmount')],
  ['retailreport:BiStoreRetailReport/GetEmpShopInfo', ofMonth, sum('performanceAmount')],
  ['retailreport:BiStoreRetailReport/GetShopTargetSum', ofMonth, sum('actualPayamount')],
  [
    'scrpt:RptScPerformanceManagement/GetAreaShopPerformanceList',
    { ...slots, operType: 2 },
    sum('finishedPerformanceAmount'),
  ],
  [
    'scrpt:RptScPerformanceManagement/GetAreaShopPerformanceList',
    { ...slots, operType: 3 },
    sum('finishedPerformanceAmount'),
  ],
  ['scrpt:RptScPerformanceEmpManagement/GetEmpPerformanceList', slots, sum('finishedPerformanceAmount')],
  ['retailreport:RetailPosOrder/QueryOnDuty', query, sum('actualPayamount')],
  ['retailreport:RetailPosOrder/QueryOnDutyTotal', query, field('allActualPayamount')],
  ['mid/dw/data:project/day_sale/day_sale_reconcile', warehouse, ({ data }) => total(data, 'actualPayamount')],
  ['mid/dw/data:project/query/retailInquiry', warehouse, ({ data }) => total(data.shops, 'actualPayamount')],
  ['mid/dw/data:project/query/retailInquiry', warehouse, ({ data }) => total(data.series, 'actualPayamount')],
  ['retailreport:BiReportDay/GetBiReportData', slots, (answer) => total(answer, 'amount')],
  [
    'retailreport:BiReportDay/GetBiReportDataDtl',
    { ...slots, areaParentId: 1 },
    (answer) => total(answer, 'payamount'),
  ],
  ['retailreport:BiReportDay/GetSkuList', slots, sum('retailAmount')],
  // Only what was paid for goods, since top-ups and gift cards have their own lists.
  [
    'retailreport:AppStoreRealTimeDailyService/GetSingerStoreRealTimeDaily',
    slots,
    ([{ payTypeList }]) => total(payTypeList, 'amount'),
  ],
  [
    'retailreport:PosOrderDayManagement/GetShopDayPosOrderReport',
    { ...shops, billDateBegin: from, billDateEnd: until, reportDimension: '4' },
    sum('payamount'),
  ],
  [
    'retailreport:PosOrderMonthManagement/GetShopMonthPosOrderReport',
    { ...shops, year: String(year), months: [month], reportDimension: '2' },
    sum('payamount'),
  ],
  ['report:BossExclusivePlateManagement/ProductSalesRanking', bi, sum('payamount')],
  ['retailreport:BiStoreProfitReport/GetShopInfo', slots, field('amount')],
  ['retailreport:BiProductReport/GetProductAnalysisInfoTotal', slots, field('saleAmount')],
  ['retailreport:BiProductReport/GetProductAnalysisInfoTotalDayList', slots, sum('saleAmount')],
  ['retailreport:BiProductReport/GetProductAnalysisInfoPage', slots, sum('saleAmount')],
  ['retailreport:BiProductReport/GetProductCategoryAnalysisPage', slots, sum('saleAmount')],
  ['retailreport:BiProductReport/GetProductBrandAnalysisPage', slots, sum('saleAmount')],
  ['retailreport:BiProductReport/GetProductPropertyAnalysisPage', slots, sum('saleAmount')],
  ['retailreport:BiProductReport/GetProductSpecAnalysisPage', { ...slots, specCode: 'Size' }, sum('saleAmount')],
  ['retailreport:BiProductSaleReport/GetProductInfoList', slots, sum('actualPayamount')],
]

let ask: Ask
let expected: number
beforeAll(async () => {
  const server = createServer({ sandbox: { pastSales: true } })
  // A piece is exchanged by somebody who isn't a clerk of the shop, and a coupon leaves odd cents.
  const { world } = server.sandbox!
  const line = { skuId: 10_001, seq: 1, employeeId: 1099 }
  const detailList = [
    { ...line, qty: -1, payamount: -33.33 },
    { ...line, skuId: 10_002, qty: 2, payamount: 100 },
  ]
  createOrder(world, world.accounts[1], {
    sdPosOrderInputDto: {
      billCode: 'T1',
      billDate: new Date(span.from).toISOString(),
      shopID: 11,
      stockID: 21,
      payamount: 66.67,
      detailList,
      scPayList: [
        { payTypeId: 0, paymentId: 901, amount: 60 },
        { payTypeId: 6, paymentId: 910, amount: 6.67 },
      ],
    },
  })
  ask = await signIn(server, 'office')
  expected = (await ask('report:StoreEndManagement/SalesSummaryDetails', bi)).totalAmount
  expect(expected).toBeGreaterThan(10_000)
})

test.each(reports)(
  '%s shows the same sales of a shop and month as the other reports',
  async (path, question, amountOf) => {
    expect(money(amountOf(await ask(path, question)))).toBe(expected)
  },
)
