import type { Text } from '@/api'
import type { ChosenDays } from '@/lists'
import { columnsOf, type ReportColumn } from '@/reports/shown'
import {
  ask,
  askPage,
  dimensions,
  goodsFields,
  roughRate,
  timeFields,
  type AnalysisQuestion,
  type Page,
  type Sales,
  type Totals,
} from './analysis'

/** The row of the analysis that is opened, with all its filters. */
export interface PartEntry {
  type: number
  objectId: number
  objectName: string
  SumTotalParams: Omit<AnalysisQuestion, 'dimension'>
  /** For a category: its position in the tree. */
  otherparams: { otherData?: string }
}
export type PartQuestion = PartEntry['SumTotalParams']

/** The request always contains the part itself, whatever the user searches for. */
function bodyOf(question: PartQuestion, { type, objectId, otherparams }: PartEntry) {
  const questionWithPart = { ...question, [dimensions[type].filter]: [objectId] }
  return {
    ouIds: [questionWithPart.ouId],
    ouName: questionWithPart.ouName,
    ...goodsFields(questionWithPart),
    categorypathId: otherparams.otherData ?? '',
    ...timeFields(questionWithPart.days),
  }
}

const day = 86_400_000
const isLong = (days: ChosenDays) => {
  const { startTime, endTime } = timeFields(days)
  return Date.parse(endTime) - Date.parse(startTime) > 31 * day
}
/** Day by day for up to a month. A longer period is compared with others. */
export async function askSales(
  question: PartQuestion,
  entry: PartEntry,
  signal: AbortSignal,
): Promise<{ days?: { data: string; saleAmount: number }[]; totals?: Totals }> {
  const fields = { ...bodyOf(question, entry), skipCount: 0 }
  if (isLong(question.days))
    return { totals: (await ask<Totals | null>('GetProductAnalysisInfoTotal', fields, signal)) ?? {} }
  return {
    days:
      (await ask<{ data: string; saleAmount: number }[] | null>(
        'GetProductAnalysisInfoTotalDayList',
        fields,
        signal,
      )) ?? [],
  }
}
interface GoodsRow extends Sales {
  index: number
  productName: string
  productCode: string
}
export async function askGoods(question: PartQuestion, entry: PartEntry, page: Page) {
  const { items, totalCount } = await askPage<GoodsRow>('GetProductAnalysisInfoPage', bodyOf(question, entry), page)
  return { items: items.map((row, index) => ({ ...row, index: page.skip + index + 1 })), totalCount }
}

const { word, money } = columnsOf<GoodsRow>()
const rough = (key: 'saleRate' | 'grossMarginRate', ...text: Text): ReportColumn<GoodsRow> => ({
  key,
  text,
  form: 'percent',
  value: (row) => roughRate(row[key]),
})
export const goodsColumns: ReportColumn<GoodsRow>[] = [
  word('index', 'ranking', '排名'),
  { ...word('productName', 'goods', '商品'), frozen: true, below: ({ productCode }) => productCode },
  money('saleAmount', 'salesAmount', '销售金额'),
  money('saleQty', 'saleQty', '销售数量'),
  rough('saleRate', 'proportion', '占比'),
  money('customerOnePrice', 'customerUnitPrice', '客单价'),
  money('avgDiscount', 'AverageDiscount', '平均折扣'),
]
export const profitColumns: ReportColumn<GoodsRow>[] = [
  money('costAmount', 'cost', '成本'),
  { ...money('grossMarginAmount', 'grossProfitrow', '毛利润'), isWorse: (row) => Number(row.grossMarginAmount) < 0 },
  rough('grossMarginRate', 'GrossProfitMargin', '毛利率'),
]

/** The query for the wide table of these goods, with their stock. */
export function tableRecord(question: PartQuestion, entry: PartEntry) {
  const {
    ouIds: [ouId],
    shopIds,
    categoryIds,
    brandIds,
    propertyValIds,
    specValIds,
    startTime,
    endTime,
  } = bodyOf(question, entry)
  const isOfSeason = propertyValIds.length > 0 && !question.propertyValueIds.length
  return {
    ouId,
    opAreaIds: [],
    shopIds,
    categoryIds,
    brandIds,
    propertyId: 0,
    propertyCode: isOfSeason ? 'Season' : '',
    propertyValueIds: propertyValIds,
    specId: 0,
    specCode: '',
    specValueIds: specValIds,
    supplierIds: [],
    startTime,
    endTime,
    routeName: 'ProductAnalysis',
    orderByType: 1,
    orderByUpOrDown: false,
  }
}
