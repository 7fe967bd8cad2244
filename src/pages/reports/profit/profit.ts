import type { Text } from '@/api'
import { FLOAT_CALC, pick } from '@/common'
import type { PageOfRows } from '@/components'
import { daysOfRecord, fieldsFrom, type useTurned } from '@/reports/bi'
import type { WalkKind, WalkQuestion } from '@/reports/levels'
import { askReport } from '@/reports/question'
import type { SearchFields } from '@/reports/search'
import { columnsOf, type ReportColumn } from '@/reports/shown'
import { areaOf, asPage, beginning, timeFields, type Area } from './question'

interface Figures {
  amount: number
  productCostAmount: number
  grossProfit: number
  grossMargin: number
  netProfit: number
  netMargin: number
  shopAmount: number
}
/** The profit of an area, of a shop, or of goods. */
interface Row extends Area, Figures {
  shopId: number
  shopName: string
  productName: string
  productCode: string
}
const noAreaFilters = {
  areaParentIds: [] as number[],
  areaParentIdName: '',
  opAreaIds: [] as number[],
  opAreaIdsName: '',
}
const noFilters = {
  ...noAreaFilters,
  theaterGeneralManager: '',
  marketLeader: '',
  customerIds: [] as number[],
  customerIdName: '',
  shopStatus: null as SearchFields['shopStatus'],
}
const { shopStatus: _any, ...clearedFilters } = noFilters
type ProfitQuestion = WalkQuestion & typeof noFilters
type ProfitWalk = WalkKind<Row, ProfitQuestion>

const ask = <Answer>(method: string, question: object, signal: AbortSignal) =>
  askReport<Answer>('retailreport', `BiStoreProfitReport/${method}`, question, {
    signal,
    lock: { customer: 'customerIds' },
  })
async function askPage(method: string, question: object, signal: AbortSignal) {
  const { items, totalCount } = (await ask<Partial<PageOfRows<Row>> | null>(method, question, signal)) ?? {}
  return { items: items ?? [], totalCount: totalCount ?? 0 }
}
const firstPage = { skip: 0, take: 10 }
/** The request for all areas that match the filters, or for the open one. */
function bodyOf(question: ProfitQuestion, page = firstPage) {
  const { days, area } = question
  const places = area
    ? { areaParentIds: [area.parentId], opAreaIds: [area.id], isAreaParent: area.isParent }
    : { ...pick(question, ['areaParentIds', 'opAreaIds']), isAreaParent: true }
  return {
    ...pick(question, ['ouIds', 'ouName', 'theaterGeneralManager', 'marketLeader', 'customerIds', 'shopStatus']),
    ...timeFields({ days }),
    ...asPage(page),
    ...places,
  }
}
const shopBodyOf = ({ days, shop, shopStatus }: ProfitQuestion, page = firstPage) => ({
  ...timeFields({ days }),
  ...asPage(page),
  shopStatus,
  shopId: shop!.id,
  shopName: shop!.name,
})

/** The columns of this report: rates are returned as fractions, and missing ones count as 0. */
const { word } = columnsOf<Row>()
const isLoss = (key: keyof Figures) => (row: Row) => Number(row[key]) < 0
const money = (key: keyof Figures, ...text: Text): ReportColumn<Row> => ({
  key,
  text,
  form: 'amount',
  value: (row) => row[key] ?? 0,
  isWorse: isLoss(key),
})
const rate = (key: keyof Figures, ...text: Text): ReportColumn<Row> => ({
  ...money(key, ...text),
  value: (row) => FLOAT_CALC.multiply(row[key] ?? 0, 100),
})
const grossColumns = [
  money('grossProfit', 'GrossProfit1', '毛利'),
  rate('grossMargin', 'grossMarginPercent', '毛利率%'),
  money('amount', 'saleAmount', '销售金额'),
  money('productCostAmount', 'productCost', '商品成本'),
]
const netColumns = [money('netProfit', 'netProfit', '净利润'), rate('netMargin', 'netMarginPercent', '净利率%')]
const shopColumns = [...netColumns, ...grossColumns, money('shopAmount', 'shopExpenses', '店铺费用')]
const figuresOf =
  (columns: ReportColumn<Row>[]): ProfitWalk['levels'][string]['figures'] =>
  (sums, t) =>
    columns.map(({ text, value, form, isWorse }) => ({
      text: t(...text),
      value: sums && value!(sums as Row),
      form,
      isWorse: !!sums && isWorse!(sums as Row),
    }))

const levelsByTableType: Record<string, string> = { isCus: 'areas', isCus_cus: 'shops', isCus_cus_goods: 'shop' }
/** What the report shows first: the current month, or what was passed to its landscape page. */
export function initialQuestionOf(record: ReturnType<typeof useTurned>['record']): ProfitQuestion {
  const firstQuestion = { ...beginning(), ...noFilters }
  if (!record) return firstQuestion
  const { params, tableType = '' } = record
  const days = daysOfRecord(params, firstQuestion.days)
  if (firstQuestion.shop) return { ...firstQuestion, days }
  const level = levelsByTableType[tableType] ?? firstQuestion.level
  const { areaParentIds = [], opAreaIds = [], isAreaParent, shopId, shopName = '' } = params
  return {
    ...fieldsFrom(params, firstQuestion),
    level,
    days,
    ...(level === 'shops' && {
      area: { id: opAreaIds[0], parentId: areaParentIds[0], name: '', isParent: !!isAreaParent },
    }),
    ...(level === 'shop' && { shop: { id: Number(shopId) || 0, name: String(shopName) } }),
  }
}

export const profitWalk = (initialQuestion: ProfitQuestion): ProfitWalk => ({
  title: ['biStoreProfitReport', '店铺利润'],
  pack: 'ReportQuery',
  service: 'BiStoreProfitReport',
  initialQuestion,
  search: { type: 'biStoreProfitReport', initialFilters: noFilters },
  levels: {
    areas: {
      caption: ['SalesDetails', '销售明细'],
      columns: [],
      tableBelow: {
        name: ({ areaParentName, opAreaName }) => [areaParentName, opAreaName].filter(Boolean).join('/'),
        columns: [{ ...word('opAreaName', 'BusinessArea', '业务地区'), frozen: true }, ...shopColumns],
        rows: (question, row, { signal, ...page }) =>
          askPage('GetBiStoreReportData', bodyOf({ ...question, area: areaOf(row) }, page), signal),
        nextLabel: ['shopDetail', '店铺明细'],
      },
      figures: figuresOf(shopColumns),
      sums: (question, signal) => ask('GetBiStoreReportDataAll', bodyOf(question), signal),
      async rows(question, { signal }) {
        const body = bodyOf(question)
        const filters = {
          ...pick(body, ['ouIds', 'startTime', 'endTime', 'areaParentIds', 'opAreaIds', 'theaterGeneralManager']),
          ...pick(body, ['shopStatus', 'marketLeader', 'customerIds']),
          routeName: 'biStoreProfitReport',
          customerId: 0,
        }
        const areas = (await ask<Row[] | null>('GetOpAreaList', filters, signal)) ?? []
        return { items: areas, totalCount: areas.length }
      },
      nextQuestion: (row) => ({ ...noAreaFilters, level: 'shops', area: areaOf(row) }),
    },
    shops: {
      caption: ['shopDetail', '店铺明细'],
      columns: [{ ...word('shopName', 'ShopName', '店铺名称'), frozen: true }, ...shopColumns],
      figures: figuresOf(shopColumns),
      take: 10,
      sums: (question, signal) => ask('GetBiStoreShopReportDateTotal', bodyOf(question), signal),
      rows: (question, { signal, ...page }) => askPage('GetBiStoreShopReportDate', bodyOf(question, page), signal),
      // Of the filters, only the shop's state is passed on.
      nextQuestion: ({ shopId, shopName }) => ({
        ...clearedFilters,
        level: 'shop',
        shop: { id: shopId, name: shopName },
      }),
    },
    shop: {
      caption: ['goodsDetail', '商品明细'],
      columns: [
        { ...word('productName', 'goods', '商品'), frozen: true, below: ({ productCode }) => productCode },
        ...grossColumns,
      ],
      figures: figuresOf([...netColumns, ...grossColumns]),
      take: 10,
      sums: (question, signal) => ask('GetShopInfo', shopBodyOf(question), signal),
      rows: (question, { signal, ...page }) => askPage('GetShopProductList', shopBodyOf(question, page), signal),
    },
  },
})
