import type { Text } from '@/api'
import { FLOAT_CALC, pick } from '@/common'
import type { PageOfRows } from '@/components'
import { daysOfRecord, takenFrom, type useTurned } from '@/reports/bi'
import type { WalkKind, WalkQuestion } from '@/reports/levels'
import { askReport } from '@/reports/question'
import type { SearchFields } from '@/reports/search'
import { columnsOf, type ReportColumn } from '@/reports/shown'
import { areaOf, asPage, beginning, monthOf, type Area } from './begin'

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
const everywhere = {
  areaParentIds: [] as number[],
  areaParentIdName: '',
  opAreaIds: [] as number[],
  opAreaIdsName: '',
}
const noFilters = {
  ...everywhere,
  theaterGeneralManager: '',
  marketLeader: '',
  customerIds: [] as number[],
  customerIdName: '',
  shopStatus: null as SearchFields['shopStatus'],
}
const { shopStatus: _any, ...ofAnybody } = noFilters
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
const first = { skip: 0, take: 10 }
/** The request for all areas that match the filters, or for the open one. */
function asked(question: ProfitQuestion, page = first) {
  const { days, area } = question
  const places = area
    ? { areaParentIds: [area.parentId], opAreaIds: [area.id], isAreaParent: area.isParent }
    : { ...pick(question, ['areaParentIds', 'opAreaIds']), isAreaParent: true }
  return {
    ...pick(question, ['ouIds', 'ouName', 'theaterGeneralManager', 'marketLeader', 'customerIds', 'shopStatus']),
    ...monthOf({ days }),
    ...asPage(page),
    ...places,
  }
}
const ofShop = ({ days, shop, shopStatus }: ProfitQuestion, page = first) => ({
  ...monthOf({ days }),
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
const gross = [
  money('grossProfit', 'GrossProfit1', '毛利'),
  rate('grossMargin', 'grossMarginPercent', '毛利率%'),
  money('amount', 'saleAmount', '销售金额'),
  money('productCostAmount', 'productCost', '商品成本'),
]
const net = [money('netProfit', 'netProfit', '净利润'), rate('netMargin', 'netMarginPercent', '净利率%')]
const ofShops = [...net, ...gross, money('shopAmount', 'shopExpenses', '店铺费用')]
const figuresOf =
  (columns: ReportColumn<Row>[]): ProfitWalk['levels'][string]['figures'] =>
  (sums, t) =>
    columns.map(({ text, value, form, isWorse }) => ({
      text: t(...text),
      value: sums && value!(sums as Row),
      form,
      isWorse: !!sums && isWorse!(sums as Row),
    }))

const levelsHanded: Record<string, string> = { isCus: 'areas', isCus_cus: 'shops', isCus_cus_goods: 'shop' }
/** What the report shows first: the current month, or what was passed to its landscape page. */
export function firstOf(record: ReturnType<typeof useTurned>['record']): ProfitQuestion {
  const first = { ...beginning(), ...noFilters }
  if (!record) return first
  const { params, tableType = '' } = record
  const days = daysOfRecord(params, first.days)
  if (first.shop) return { ...first, days }
  const level = levelsHanded[tableType] ?? first.level
  const { areaParentIds = [], opAreaIds = [], isAreaParent, shopId, shopName = '' } = params
  return {
    ...takenFrom(params, first),
    level,
    days,
    ...(level === 'shops' && {
      area: { id: opAreaIds[0], parentId: areaParentIds[0], name: '', isParent: !!isAreaParent },
    }),
    ...(level === 'shop' && { shop: { id: Number(shopId) || 0, name: String(shopName) } }),
  }
}

export const profitWalk = (first: ProfitQuestion): ProfitWalk => ({
  title: ['biStoreProfitReport', '店铺利润'],
  pack: 'ReportQuery',
  service: 'BiStoreProfitReport',
  first,
  search: { type: 'biStoreProfitReport', first: noFilters },
  levels: {
    areas: {
      caption: ['SalesDetails', '销售明细'],
      columns: [],
      below: {
        name: ({ areaParentName, opAreaName }) => [areaParentName, opAreaName].filter(Boolean).join('/'),
        columns: [{ ...word('opAreaName', 'BusinessArea', '业务地区'), frozen: true }, ...ofShops],
        rows: (question, row, { signal, ...page }) =>
          askPage('GetBiStoreReportData', asked({ ...question, area: areaOf(row) }, page), signal),
        next: ['shopDetail', '店铺明细'],
      },
      figures: figuresOf(ofShops),
      sums: (question, signal) => ask('GetBiStoreReportDataAll', asked(question), signal),
      async rows(question, { signal }) {
        const all = asked(question)
        const filters = {
          ...pick(all, ['ouIds', 'startTime', 'endTime', 'areaParentIds', 'opAreaIds', 'theaterGeneralManager']),
          ...pick(all, ['shopStatus', 'marketLeader', 'customerIds']),
          routeName: 'biStoreProfitReport',
          customerId: 0,
        }
        const areas = (await ask<Row[] | null>('GetOpAreaList', filters, signal)) ?? []
        return { items: areas, totalCount: areas.length }
      },
      open: (row) => ({ ...everywhere, level: 'shops', area: areaOf(row) }),
    },
    shops: {
      caption: ['shopDetail', '店铺明细'],
      columns: [{ ...word('shopName', 'ShopName', '店铺名称'), frozen: true }, ...ofShops],
      figures: figuresOf(ofShops),
      take: 10,
      sums: (question, signal) => ask('GetBiStoreShopReportDateTotal', asked(question), signal),
      rows: (question, { signal, ...page }) => askPage('GetBiStoreShopReportDate', asked(question, page), signal),
      // Of the filters, only the shop's state is passed on.
      open: ({ shopId, shopName }) => ({ ...ofAnybody, level: 'shop', shop: { id: shopId, name: shopName } }),
    },
    shop: {
      caption: ['goodsDetail', '商品明细'],
      columns: [
        { ...word('productName', 'goods', '商品'), frozen: true, below: ({ productCode }) => productCode },
        ...gross,
      ],
      figures: figuresOf([...net, ...gross]),
      take: 10,
      sums: (question, signal) => ask('GetShopInfo', ofShop(question), signal),
      rows: (question, { signal, ...page }) => askPage('GetShopProductList', ofShop(question, page), signal),
    },
  },
})
