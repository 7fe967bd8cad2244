import type { Text, Translate } from '@/api'
import type { PageOfRows } from '@/components'
import type { ChosenDays, Period } from '@/lists'
import type { Figure } from '../shown/FigureCard.vue'
import type { SearchFields } from '../search/search'
import type { ReportColumn } from '../shown/useColumns'
import type { WalkLevel } from './useWalk'

/** The period, and the present level. */
export interface WalkQuestion {
  level: string
  days: ChosenDays
  ouIds: number[]
  ouName: string
  area?: { id: number; parentId: number; name: string; isParent?: boolean }
  shop?: { id: number; name: string }
  /** The title of a level that is about neither a shop nor an area. */
  name?: string
}

/** `Row` has the fields of all levels, and a total has some of them. */
export interface ShownLevel<Q extends WalkQuestion, Row extends object> extends WalkLevel<
  Q,
  Row,
  Partial<Row> | undefined
> {
  columns: ReportColumn<Row>[]
  /** Says what the rows are, where the title only says whose they are. */
  caption?: Text
  /** The figures above the rows, if there are any. The first is the most important one. */
  figures: (sums: Partial<Row> | undefined, t: Translate) => Figure[]
  /** Calculates the total from the rows, where no answer contains it. */
  sumOf?: (rows: Row[]) => Partial<Row>
  /** Each row of this level opens a table below itself, whose rows open the next level. */
  tableBelow?: {
    name: (row: Row) => string
    columns: ReportColumn<Row>[]
    rows: (question: Q, row: Row, page: { skip: number; take: number; signal: AbortSignal }) => Promise<PageOfRows<Row>>
    /** The label of the button to the next level, where the rows of the table don't open that level. */
    nextLabel?: Text
    nextQuestion?: (row: Row) => Partial<Q>
  }
  /**
   * The changes to the question when a row opens the next level. All other fields keep their value, also the search text and
   * the filters, so clear those that the next level's request doesn't have.
   */
  nextQuestion?: (row: Row) => Partial<Q>
}

/** A report with levels. `initialQuestion` is its initial question, on whichever level this user begins. */
export interface WalkKind<Row extends object, Q extends WalkQuestion = WalkQuestion> {
  title: Text
  /** The text pack of the report. */
  pack: string
  /** When its figures were updated, if the service says so. */
  service?: string
  /** The periods to choose from, and custom days, where the report isn't shown month by month. */
  periods?: readonly Period[]
  initialQuestion: Q
  levels: Record<string, ShownLevel<Q, Row>>
  /** The filters of its search page, and their initial values. `isEverywhere`: they hold on every level, and can be changed there. */
  search?: { type: string; initialFilters: Partial<SearchFields>; isEverywhere?: boolean }
}
