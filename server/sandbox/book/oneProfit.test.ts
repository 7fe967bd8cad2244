import { beforeAll, expect, test, vi } from 'vitest'
import { createServer } from '../../app'
import { money, total } from '../engine/views'
import { signIn, type Ask } from '../testing'
import { dateOf, dayAt, dayOf, lastDate } from '../world/clock'
import { bookExpenses } from './expenses'
import { famousCoatId } from './goods'
import { branches } from '../world/branches'
import { days } from './spans'

// eslint-disable-next-line @typescript-eslint/no-explicit-any -- each report has an answer of its own
type Answer = any

/** The period includes some days with till sales, even on the first of a month. */
const { year, month: monthNumber } = dateOf(dayOf(Date.now()) - 5)
const span = days(dayAt(year, monthNumber, 1), dayAt(year, monthNumber, lastDate(year, monthNumber)))
const [from, until] = [span.from, span.until].map((at) => new Date(at).toISOString())
const every = { skipCount: 0, maxResultCount: 9999 }

const month = { startTime: from, endTime: until, ouIds: [3], ...every }
const ofShop = { ...month, shopId: 101 }

const sum = (field: string) => (answer: Answer) => total(answer.items ?? answer.data ?? answer, field)
const field = (name: string) => (answer: Answer) => answer[name]
const grossProfit = (show_type: number, time_type = '2') => ({
  apiCode: 'retail_gros_profit_analysis',
  queryCondition: {
    ou_id: '3',
    shop_id: '101',
    bill_date_start: from,
    bill_date_end: until,
    show_type: String(show_type),
    time_type,
  },
  ...every,
})
const margin = 'grossmargin:GrossMargin/Query'
const earned = ({ data }: Answer) => total(data, 'actualPayamount') - total(data, 'costPrice')
/** Every report that shows what is left of a shop's sales after the cost of goods. Add a line for each new report. */
const reports: [path: string, question: object, profitOf: (answer: Answer) => number][] = [
  ['retailreport:BiStoreProfitReport/GetBiStoreReportDataAll', ofShop, field('grossProfit')],
  ['retailreport:BiStoreProfitReport/GetBiStoreReportData', ofShop, sum('grossProfit')],
  ['retailreport:BiStoreProfitReport/GetBiStoreShopReportDate', ofShop, sum('grossProfit')],
  ['retailreport:BiStoreProfitReport/GetShopInfo', ofShop, field('grossProfit')],
  ['retailreport:BiStoreProfitReport/GetShopProductList', ofShop, sum('grossProfit')],
  [
    'retailreport:BiProductReport/GetProductSpecAnalysisPage',
    { ...ofShop, specCode: 'Color' },
    sum('grossMarginAmount'),
  ],
  ['retailreport:BiProductReport/GetProductAnalysisInfoPage', ofShop, sum('grossMarginAmount')],
  ['retailreport:BiProductSaleReport/GetProductInfoList', ofShop, sum('grossProfit')],
  ...[1, 2, 3, 4, 5, 6].map((show_type): (typeof reports)[number] => [
    'report:RptApi/GetAll',
    grossProfit(show_type),
    sum('ml_amount'),
  ]),
  ['report:RptApi/GetAll', { ...grossProfit(1, '1') }, sum('ml_amount')],
  ...['kind', 'brand'].map((cost_type): (typeof reports)[number] => [
    margin,
    { cost_type, ou_id: 3, shop_id: 101, bill_year: year, bill_month: monthNumber },
    earned,
  ]),
  [
    margin,
    { cost_type: 'shop', ou_id: 3 },
    ({ data }) =>
      earned({
        data: data.filter(
          (row: Answer) => row.shopId === 101 && row.billYear === year && row.billMonth === monthNumber,
        ),
      }),
  ],
]

// Otherwise the shops would keep selling between the requests for the reports.
vi.setSystemTime(Date.now())
const server = createServer({ sandbox: { pastSales: true } })
let ask: Ask
let expected: number
beforeAll(async () => {
  ask = await signIn(server, 'office')
  expected = (await ask('retailreport:BiStoreProfitReport/GetShopInfo', ofShop)).grossProfit
  expect(expected).toBeGreaterThan(10_000)
})

test.each(reports)(
  '%s shows the same profit of a shop and month as the other reports',
  async (path, question, profitOf) => {
    expect(money(profitOf(await ask(path, question)))).toBe(expected)
  },
)

test("a shop's costs are the sum of its expenses, including those of bills, and continue after it closes", async () => {
  const { world } = server.sandbox!
  const shop = branches(world).find(({ id }) => id === 101)!
  const read = async () => {
    const [
      {
        items: [profit],
      },
      lines,
      {
        items: [expenses],
      },
    ] = await Promise.all(
      [
        'BiStoreProfitReport/GetBiStoreShopReportDate',
        'BiExpenseReport/GetShopInfo',
        'BiExpenseReport/GetShopList',
      ].map((method) => ask(`retailreport:${method}`, ofShop)),
    )
    expect([profit.shopAmount, profit.grossProfit - profit.netProfit].map(money)).toEqual([
      expenses.amount,
      total(lines, 'expenseAmount'),
    ])
    return profit.shopAmount
  }
  const before = await read()
  bookExpenses(world, { shop, year, month: monthNumber }, 'FY1', [
    { itemName: '维修', className: '维修费用', amount: 12_345 },
  ])
  expect(money((await read()) - before)).toBe(123.45)
  bookExpenses(world, { shop, year, month: monthNumber }, 'FY1', [])
  expect(await read()).toBe(before)
  const closed = branches(world).find(({ shopName }) => shopName === '漳州店')!
  const after = days(closed.closed + 40, closed.closed + 80)
  const idle = await ask('retailreport:BiStoreProfitReport/GetBiStoreReportDataAll', {
    ...ofShop,
    shopId: closed.id,
    startTime: new Date(after.from).toISOString(),
    endTime: new Date(after.until).toISOString(),
  })
  expect(idle).toMatchObject({ amount: 0, grossMargin: 0, netMargin: 0 })
  expect(idle.netProfit).toBe(-idle.shopAmount)
  expect(idle.shopAmount).toBeGreaterThan(0)
})

test('users without profit in their menus see none, and others only that of their own shops', async () => {
  const [manager, area] = await Promise.all(['manager', 'area'].map((user) => signIn(server, user)))
  expect(await manager('retailreport:BiStoreProfitReport/GetBiStoreReportDataAll', month)).toEqual({
    refused: '您没有该功能的权限',
  })
  expect((await area('retailreport:BiStoreProfitReport/GetBiStoreShopReportDate', month)).totalCount).toBe(3)
  expect((await manager('retailreport:BiExpenseReport/GetShopList', month)).totalCount).toBe(1)
  const {
    items: [goods],
  } = await manager('retailreport:BiProductReport/GetProductAnalysisInfoPage', month)
  expect([goods.saleAmount > 0, 'costAmount' in goods, 'grossMarginRate' in goods]).toEqual([true, false, false])
  expect(await manager('retailreport:BiProductSaleReport/GetProductInfoList', { ...month, orderByType: 9 })).toEqual({
    refused: '您没有查看毛利权限',
  })
  const [partner, supplier] = await Promise.all(['partner', 'supplier'].map((user) => signIn(server, user)))
  for (const user of [partner, supplier])
    expect(await user(margin, { cost_type: 'shop', ou_id: 3 })).toEqual({ refused: '您没有该功能的权限' })
})

test("a search for a marketing head finds the profit of only that person's areas", async () => {
  const read = (more: object) => ask('retailreport:BiStoreProfitReport/GetBiStoreReportDataAll', { ...month, ...more })
  const {
    items: [{ marketingHead }],
  } = await ask('retailreport:BiExpenseReport/GetShopList', { ...month, opAreaId: 11 })
  expect(await read({ marketLeader: marketingHead, theaterGeneralManager: '' })).toEqual(
    await read({ opAreaIds: [11] }),
  )
})

test('the sales of a product are the same in the ranking, by area, by shop and in its own report', async () => {
  const bi = { dateTimeStart: from, dateTimeEnd: until, ouIds: [3], productId: famousCoatId, ...every }
  const ranking = await ask('report:BossExclusivePlateManagement/ProductSalesRanking', { ...bi, productId: 0 })
  const ranked = ranking.items.find(({ productId }: Answer) => productId === famousCoatId)
  const { items: theatres } = await ask('report:BossExclusivePlateManagement/ProductSalesRankingDetails', bi)
  const provinces = await Promise.all(
    theatres.map(({ opAreaId }: Answer) =>
      ask('report:BossExclusivePlateManagement/ProductSalesRankingDetails', { ...bi, opAreaId }),
    ),
  )
  const { items: shops } = await ask('report:BossExclusivePlateManagement/ProductSalesRankingDetailsByOpArea', {
    ...bi,
    opAreaId: 0,
  })
  const condition = {
    ou_id: '3',
    bill_date_start: from,
    bill_date_end: until,
    product_id: String(famousCoatId),
    type: '2',
    sumstock: '2',
  }
  const sold = (return_type: number) =>
    ask('report:RptApi/GetAll', {
      apiCode: 'appproductdetails',
      queryCondition: { ...condition, return_type },
      ...every,
    })
  const [{ data: lines }, { data: eachDay }] = await Promise.all([sold(2), sold(3)])
  const areas = provinces.flatMap(({ items }: Answer) => items)
  const amounts = [
    total(theatres, 'payamount'),
    total(areas, 'payamount'),
    total(shops, 'payamount'),
    total(lines, 'actual_payamount'),
    total(eachDay, 'amount'),
  ]
  expect(amounts.map(money)).toEqual(amounts.map(() => ranked.payamount))
  expect(areas.find(({ opAreaName }: Answer) => opAreaName === '福建省')).toMatchObject({ invQty: 0, last: true })
})
