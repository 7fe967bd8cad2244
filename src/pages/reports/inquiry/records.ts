import type { EChartsCoreOption } from 'echarts/core'
import { useTexts, type Text, type Translate } from '@/api'
import { dateText, figureText } from '@/common'
import type { Span } from '@/lists'
import { assumed, type Compared, type RetailInquiryAnswer } from '@/reports/question'
import { chartOf, ringOf, type Figure, type ReportColumn } from '@/reports/shown'
import { askDataWarehouse, type ReportPlace, type ShopList } from '@/reports/whose'
import type { KindName, TimeRules } from './time'

/** The parts of an answer that are shown. */
export interface Findings {
  figures: Figure[]
  charts: { title: Text; option: EChartsCoreOption }[]
  tables: Table[]
  /** The shops, each with a ring and a table of its own. */
  shops?: { id: string; name: string; words: string; option: EChartsCoreOption; table: Table }[]
  note?: string
}
/** The sales or the profit of a shop, a series, a brand, or goods. */
export interface Row {
  shopName?: string
  seriesId?: number
  seriesName?: string
  brandName?: string
  productName?: string
  qty?: number
  actualPayamount?: number
  yoyActualPayamount?: number | null
  grossAmount?: number
  grossPercent?: number
}
interface MarginAnswer {
  retail_total?: Row[] | null
  retail_date?: { monthlyDate?: string }[] | null
  retail_series?: Row[] | null
  retail_shop?: (Row & { shopId: number; shopName: string; shop_series?: Row[] })[] | null
}
type InquiryAnswer = RetailInquiryAnswer & MarginAnswer
export interface Table {
  title?: Text
  rows: Row[]
  columns: ReportColumn<Row>[]
  sum?: Row
  /** A tap opens the brands of a series. */
  hasBrands?: boolean
}

export interface InquiryRecord extends TimeRules {
  title: Text
  kinds: KindName[]
  defaultKind: KindName
  /** The first kind of period when opened from a dashboard. */
  fromHome?: KindName
  list: ShopList
  criteria: string
  /** Further values that travel to the criteria page and back. */
  handed?: object
  /** How many days back the user can choose. */
  oldest?: number
  hasFlag?: boolean
  service: 'warehouse' | 'tenantsWarehouse'
  path: string
  /** The answers come without the gateway's code. */
  mayLackCode?: boolean
  /** Formats a bound of the period as the service expects it. */
  formatDate: (date: Date) => string
  brands: string
  find: (answer: InquiryAnswer, t: Translate) => Findings
  brandRows: (answer: InquiryAnswer) => Row[]
  columns: ReportColumn<Row>[]
}

const money = (key: keyof Row, ...text: Text): ReportColumn<Row> => ({ key, text, form: 'money' })
const amount = money('actualPayamount', 'thisPeriod', '本期')
const seriesName: ReportColumn<Row> = {
  key: 'seriesName',
  text: ['seriese', '系列'],
  value: (row) => row.seriesName || useTexts('ReportQuery')('withoutSeries', '未分系列'),
}

/** Without the error of the calculation: 28.999999999999996 is 29. */
const truncated = (value: number) => Math.trunc(Number(value.toFixed(6)))
/** In whole percent, truncated. Null when there is nothing to compare with. */
const growth = ({ actualPayamount = 0, yoyActualPayamount = 0 }: Compared) =>
  Number(yoyActualPayamount)
    ? truncated(((Number(actualPayamount) - Number(yoyActualPayamount)) / Number(yoyActualPayamount)) * 100) || 0
    : null
const total = (rows: Row[], field: keyof Row) =>
  Math.round(rows.reduce((sum, row) => sum + (Number(row[field]) || 0), 0) * 100) / 100
const comparisonColumns = [
  amount,
  money('yoyActualPayamount', 'lastYearsPeriod', '去年同期'),
  {
    key: 'growth',
    text: ['Yearonyear', '同比'],
    form: 'percent',
    value: growth,
  } as ReportColumn<Row>,
]
const sumOf = (rows: Row[], name: object) => ({
  ...name,
  actualPayamount: total(rows, 'actualPayamount'),
  yoyActualPayamount: total(rows, 'yoyActualPayamount') || null,
})
const slices = (rows: Row[]) =>
  rows.map((row) => ({ name: String(seriesName.value!(row)), value: Number(row.actualPayamount) || 0 }))
const sevenSlices = (t: Translate) => ({ most: 6, rest: t('allOthers', '剩余其它') })

function findSales({ shops, series, products }: RetailInquiryAnswer, t: Translate): Findings {
  const [shopRows, seriesRows, goods] = [shops ?? [], series ?? [], products ?? []]
  const sums = sumOf(shopRows, {})
  const growthRate = growth({ ...sums, yoyActualPayamount: sums.yoyActualPayamount ?? 0 })
  const values = (field: keyof Compared) => shopRows.map((row) => Number(row[field]) || 0)
  return {
    figures: [
      {
        text: t('actualSettlementAmount', '实际结算金额'),
        value: sums.actualPayamount,
        form: 'money',
        unit: t('element', '元'),
      },
      { text: t('lastYearsPeriod', '去年同期'), value: sums.yoyActualPayamount, form: 'money' },
      {
        text: t('Yearonyear', '同比'),
        value: growthRate,
        form: 'percent',
      },
    ],
    charts: [
      {
        title: ['byShopAndYear', '各店本期与去年同期'],
        option: chartOf(
          shopRows.map(({ shopName }) => shopName),
          [
            {
              name: t('salesOfPeriod', '本期实际结算金额'),
              values: values('actualPayamount'),
              color: '#2391ff',
            },
            {
              name: t('lastYearsPeriod', '去年同期'),
              values: values('yoyActualPayamount'),
              color: '#00cc99',
            },
          ],
          { isCurved: true, hasNamedCategories: true },
        ),
      },
      { title: ['bySeries', '各系列占比'], option: ringOf(slices(seriesRows), { ...sevenSlices(t), inOrder: true }) },
    ],
    tables: [
      {
        title: ['shop', '店铺'],
        rows: shopRows,
        columns: [{ key: 'shopName', text: ['shop', '店铺'] }, ...comparisonColumns],
        sum: sumOf(shopRows, { shopName: t('Total', '合计') }),
      },
      {
        title: ['seriese', '系列'],
        rows: seriesRows,
        columns: [seriesName, ...comparisonColumns],
        sum: sumOf(seriesRows, { seriesName: t('Total', '合计') }),
        hasBrands: true,
      },
      {
        title: ['goods', '商品'],
        rows: goods,
        columns: [
          { key: 'productName', text: ['goods', '商品'] },
          amount,
          { key: 'qty', text: ['Qty', '数量'], form: 'number' },
        ],
        sum: {
          productName: t('Total', '合计'),
          actualPayamount: total(goods, 'actualPayamount'),
          qty: total(goods, 'qty'),
        },
      },
    ],
  }
}

const sales = {
  criteria: '/pages/Report/queryCondition/index',
  hasFlag: true,
  service: 'tenantsWarehouse',
  path: assumed.retailInquiry,
  formatDate: (date: Date) => dateText(date, 'Y/m/d H:i:s'),
  brands: '/pages/Report/RetailInquiry/component/BrandInfo/BrandInfo',
  find: findSales,
  brandRows: ({ brands }: RetailInquiryAnswer) => brands ?? [],
  columns: comparisonColumns,
} as const satisfies Partial<InquiryRecord>
const salesman = { ...sales, criteria: '/pages/Report/queryCondition/salesManIndex' }

/**
 * In units of 10,000, with all digits that the service returns, because two decimals would round to ¥100. Without sales there
 * is no rate.
 */
const marginColumns = [
  { ...money('actualPayamount', 'actualSettlement', '实际结算额'), form: 'number' } as ReportColumn<Row>,
  { ...money('grossAmount', 'grossAmount', '毛利额'), form: 'number' } as ReportColumn<Row>,
  {
    key: 'grossPercent',
    text: ['grossPercent', '毛利率'],
    form: 'percent',
    value: (row) => row.grossPercent || null,
  } as ReportColumn<Row>,
]

/** The total of the rows, as the user would add them up. Its rate is cut off after two digits. */
function marginOf(rows: Row[]): Row {
  const [actualPayamount, grossAmount] = (['actualPayamount', 'grossAmount'] as const).map(
    (field) => Math.round(rows.reduce((sum, row) => sum + (Number(row[field]) || 0), 0) * 10_000) / 10_000,
  )
  const rate = actualPayamount && grossAmount ? truncated((grossAmount / actualPayamount) * 10_000) / 100 : 0
  return { actualPayamount, grossAmount, grossPercent: rate }
}

function findMargin({ retail_total, retail_date, retail_series, retail_shop }: MarginAnswer, t: Translate): Findings {
  const series = retail_series ?? []
  // The service's total includes goods without a series, for all shops and for each.
  const summary = retail_total?.[0] ?? marginOf(series)
  const columns = [seriesName, ...marginColumns]
  const tableOf = (rows: Row[], sum: Row): Table => ({
    rows,
    columns,
    sum: { ...sum, seriesName: t('Total', '合计') },
    hasBrands: true,
  })
  return {
    note: retail_date?.[0]?.monthlyDate,
    figures: marginColumns.map(({ key, text, form, value }) => ({
      text: t(...text),
      value: (value ? value(summary) : summary[key as 'actualPayamount' | 'grossAmount']) ?? null,
      form,
      unit: key === 'grossPercent' ? undefined : t('tenThousands', '万元'),
    })),
    charts: [{ title: ['bySeries', '各系列占比'], option: ringOf(slices(series), sevenSlices(t)) }],
    tables: [{ title: ['seriese', '系列'], ...tableOf(series, marginOf(series)) }],
    shops: (retail_shop ?? []).map((shop) => {
      const shopSeries = shop.shop_series ?? []
      return {
        id: String(shop.shopId),
        name: shop.shopName,
        words: `${t('grossAmount', '毛利额')}：${figureText(shop.grossAmount)}　${t('grossPercent', '毛利率')}：${shop.grossPercent ? `${shop.grossPercent}%` : '-'}`,
        option: ringOf(slices(shopSeries), sevenSlices(t)),
        table: tableOf(shopSeries, shop),
      }
    }),
  }
}

const margins = {
  kinds: ['日报', '月报', '年报'],
  defaultKind: '月报',
  fromHome: '年报',
  beginsYesterday: true,
  untilNow: true,
  list: { routeName: 'singleStoreDaySales' },
  criteria: '/pages/Report/queryCondition/index',
  service: 'tenantsWarehouse',
  mayLackCode: true,
  formatDate: (date: Date) => dateText(date, 'Y-m-dTH:i:sZ', 'UTC'),
  find: findMargin,
  brandRows: ({ retail_series }: MarginAnswer) => retail_series ?? [],
  columns: marginColumns,
} satisfies Partial<InquiryRecord>

/** Five reports that differ in their periods, in the source of their shops, and in the fields that they send. */
export const inquiries: Record<string, InquiryRecord> = {
  '/pages/Report/RetailInquiry/RetailInquiry': {
    ...sales,
    title: ['appRetailAnlyize', '零售分析'],
    kinds: ['日报', '月报', '年报'],
    defaultKind: '月报',
    list: {},
  },
  '/pages/Report/RetailInquiry/salesManRetailInquiry': {
    ...salesman,
    title: ['retailAnalysisSalesPerson', '零售分析（业务员）'],
    kinds: ['日报'],
    defaultKind: '日报',
    oldest: 30,
    list: { fromWarehouse: 'tenantsWarehouse' },
    handed: { backNumber: 1 },
  },
  '/pages/Report/RetailInquiry/salesManRetailInquiryProvinceManager': {
    ...salesman,
    title: ['retailAnalysisSalesProvinceManager', '零售分析（省区经理）'],
    kinds: ['日报', '月报', '年报'],
    defaultKind: '月报',
    list: { fromWarehouse: 'warehouse' },
    handed: { backNumber: 1, from: 1 },
  },
  '/pages/Report/SaleMargin/SaleMargin': {
    ...margins,
    title: ['SalesMargin', '销售毛利'],
    path: 'saleCost/saleNew',
    brands: '/pages/Report/SaleMargin/component/BrandInfo/SaleBrandInfo',
  },
  '/pages/Report/SaleMarginOu/SaleMargin': {
    ...margins,
    title: ['salesMarginOrg', '组织销售毛利'],
    path: 'saleOuCost/saleNew',
    brands: '/pages/Report/SaleMarginOu/component/BrandInfo/SaleBrandInfo',
  },
}

export const questionOf = (
  { formatDate, hasFlag }: InquiryRecord,
  { ouId, shopIds }: Pick<ReportPlace, 'ouId' | 'shopIds'>,
  [from, until]: Span,
) => ({
  OuIds: [ouId],
  Sdate: formatDate(from),
  Edate: formatDate(until),
  ShopIds: shopIds,
  SeriesIds: [] as number[],
  IsPenetrate: false,
  ...(hasFlag && { IsPises: false }),
})
export const askInquiry = (
  { service, path, mayLackCode }: InquiryRecord,
  question: ReturnType<typeof questionOf>,
  signal: AbortSignal,
) => askDataWarehouse<InquiryAnswer>(service, path, question, signal, { mayLackCode })
