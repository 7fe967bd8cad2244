import type { Text, Translate } from '@/api'
import type { PageOfRows } from '@/components'
import { biBounds, shopMonthAddress } from '@/reports/bi'
import { askReport } from '@/reports/question'
import { columnsOf, type ReportColumn } from '@/reports/shown'
import type { RankingQuestion } from './question'

/** A row with its rank; each ranking has fields of its own. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any -- see above
export type Row = Record<string, any>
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
   * The target of a row: a page, or the next level on the same one. Undefined where that is already open, or there is none.
   */
  open?: (row: Row, question: RankingQuestion) => string | Partial<RankingQuestion> | undefined
  /** The rows can be cards, and are cards at first where it says so. */
  cards?: 'offered' | 'first'
  /** Further buttons of a card. */
  actions?: { text: Text; to: (row: Row, question: RankingQuestion) => string }[]
  /** Always begins with today. */
  ofToday?: boolean
  /** Uses the opening page's period, and offers no other. */
  takesDays?: boolean
  /** The rows are divided by the wholesale classes of goods. */
  hasClasses?: boolean
  /** The text without rows, where these aren't shops. */
  empty?: Text
}

export const { word, money, count } = columnsOf<Row>()
/** A column of percentages. Some values come with their sign. */
export const percent = (key: string, ...text: Text): ReportColumn<Row> => ({
  key,
  text,
  form: 'percent',
  value: (row) => row[key] && String(row[key]).replace('%', ''),
})
export const frozen = (column: ReportColumn<Row>): ReportColumn<Row> => ({ ...column, frozen: true })
export const place = (...text: Text) => frozen(word('number', ...text))

export const asPage = ({ skip, take }: Page) => ({ skipCount: skip, maxResultCount: take })
export type Paged = Partial<PageOfRows<Row>> | null | undefined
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
    { shopId: shopId ?? storeId, shopName: name ?? storeName, areaId: question.area?.id ?? areaId ?? opAreaId },
    question,
  )
