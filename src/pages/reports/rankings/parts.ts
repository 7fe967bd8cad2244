import type { Text, Translate } from '@/api'
import type { PageOfRows } from '@/components'
import { biBounds, shopMonthAddress } from '@/reports/bi'
import { askReport } from '@/reports/question'
import { columnsOf, type ReportColumn } from '@/reports/shown'
import type { RankingQuestion } from './question'

/** The level of the company's sales: areas, their shops, or all shops. The names of the figures begin with it. */
export type SalesOf = 'topArea' | 'topAreaStore' | 'posStore'
type SalesFigure =
  | 'TotalBillQty'
  | 'TotalQty'
  | 'AvgPrice'
  | 'CustomPrice'
  | 'AvgDiscount'
  | 'YuanScore'
  | 'SameScore'
  | 'MoreScore'
  | 'Score'
  | 'ReturnScore'

/** A row with its rank. Each ranking has some of these fields. */
export interface Row extends Partial<Record<`${SalesOf}${SalesFigure}`, number>> {
  number: number
  shopId: number
  shopName: string
  /** The shop in the rankings of the company's sales. */
  storeId: number
  storeName: string
  areaId: number
  areaName: string
  opAreaId: number
  opAreaName: string
  /** The area in the ranking by targets. */
  opAdreaId: number
  opAdreaName: string
  /** The area has no areas below it. */
  last: boolean
  adAreaId: number
  adAreaName: string
  ouId: number
  ouName: string
  province: string
  generalManager: string
  openingDate: string
  closeDate: string
  employeeName: string
  memberName: string
  cardCode: string
  isNew: boolean
  productId: number
  productCode: string
  productName: string
  picImage: string
  payamount: number
  actualPayamount: number
  actualSettlementAmount: number
  settlementGoodsAmount: number
  performanceAmount: number
  areaSaleAmount: number
  storeSaleAmount: number
  saleTarget: number
  completionRate: number | string | null
  billCount: number
  qty: number
  invQty: number
  inventorySalesRatio: number
  turnoverRate: number
  retailPrice: number
  averageUnitPrice: number
  averageDiscount: number
  customerUnitPrice: number
  unitPriceOfParts: number
  jointRate: number
  continuousOrderRate: number
  shopCount: number
  humanEffect: number
  flatEffect: number
  employeeNum: number
  sellingAreaSize: number
  payment: number
  surplus_payment: number
  down_payment: number
  full_payment: number
  return_qty: number
  return_amount: number
}
/** The fields that can be shown as they are. */
export type ShownField = Exclude<keyof Row, 'last' | 'isNew'>
export interface Page {
  skip: number
  take: number
  signal: AbortSignal
}

export interface Ranking {
  title: Text | ((t: Translate, question: RankingQuestion) => string)
  ask: (question: RankingQuestion, page: Page) => Promise<PageOfRows<Row>>
  columns: ReportColumn<Row>[] | ((question: RankingQuestion) => ReportColumn<Row>[])
  /**
   * What a tap on a row opens: a page, or the next level on the same page. Undefined where that level is already open, or
   * where there is none.
   */
  open?: (row: Row, question: RankingQuestion) => string | Partial<RankingQuestion> | undefined
  /** Whether the rows can be shown as cards, and whether they are at first. */
  cards?: 'offered' | 'first'
  /** Further buttons of a card. */
  actions?: { text: Text; addressOf: (row: Row, question: RankingQuestion) => string }[]
  /** Always begins with today. */
  ofToday?: boolean
  /** Uses the opening page's period, and offers no other. */
  takesDays?: boolean
  /** The rows are divided by the wholesale classes of goods. */
  hasClasses?: boolean
  /** The text for no rows, in rankings that don't list shops. */
  empty?: Text
}

export const { word, money, count } = columnsOf<Row>()
/** A column of percentages. Some values already contain the "%". */
export const percent = (key: ShownField, ...text: Text): ReportColumn<Row> => ({
  key,
  text,
  form: 'percent',
  value: (row) => row[key] && String(row[key]).replace('%', ''),
})
export const frozen = (column: ReportColumn<Row>): ReportColumn<Row> => ({ ...column, frozen: true })
export const place = (...text: Text) => frozen(word('number', ...text))

export const asPage = ({ skip, take }: Page) => ({ skipCount: skip, maxResultCount: take })
export type Paged = { items?: Row[] | null; totalCount?: number } | null | undefined
export const numbered = (answer: Paged, { skip }: Page): PageOfRows<Row> => ({
  items: (answer?.items ?? []).map((row, index) => ({ ...row, number: skip + index + 1 })),
  totalCount: answer?.totalCount ?? 0,
})

/** Asks for a ranking by sales, with the target beside them. */
export const byTarget =
  (method: string, route: string, more?: (question: RankingQuestion) => object): Ranking['ask'] =>
  async (question, page) =>
    numbered(
      await askReport<Paged>(
        'report',
        `BossExclusivePlateManagement/${method}`,
        { ouIds: question.ouIds, ...biBounds(question.days), ...more?.(question), ...asPage(page), route },
        { signal: page.signal },
      ),
      page,
    )

/** To the shop's month. */
export const openShop: Ranking['open'] = ({ shopId, storeId, shopName: name, storeName, areaId, opAreaId }, question) =>
  shopMonthAddress(
    { shopId: shopId ?? storeId, shopName: name ?? storeName, areaId: areaId || question.area?.id || opAreaId },
    question,
  )
