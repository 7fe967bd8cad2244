import type { Text, Translate } from '@/api'
import type { PageOfRows } from '@/components'
import type { ChosenDays, Period } from '@/lists'
import type { Figure } from './FigureCard.vue'
import type { SearchFields } from './search'
import type { ReportColumn } from './useColumns'
import type { WalkLevel } from './useWalk'

/** Whose time is shown, and how deep one has walked. */
export interface WalkQuestion {
  level: string
  days: ChosenDays
  ouIds: number[]
  ouName: string
  area?: { id: number; parentId: number; name: string; isParent?: boolean }
  shop?: { id: number; name: string }
  /** Whom a level is about, where that is no shop and no area: its title. */
  name?: string
}

/** A row, or what they come to; each level has fields of its own. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any -- see above
type Row = Record<string, any>

export interface ShownLevel<Q extends WalkQuestion> extends WalkLevel<Q, Row, Row | undefined> {
  columns: ReportColumn<Row>[]
  /** What its rows are, where the title says whose. */
  caption?: Text
  /** What stands above the rows, if anything does. The first figure is the answer. */
  figures: (sums: Row | undefined, t: Translate) => Figure[]
  /** What the rows come to, where no answer says it. */
  sumOf?: (rows: Row[]) => Row
  /** Each of its rows opens a table of its own below it, and from there the next level. */
  below?: {
    name: (row: Row) => string
    columns: ReportColumn<Row>[]
    rows: (question: Q, row: Row, page: { skip: number; take: number; signal: AbortSignal }) => Promise<PageOfRows<Row>>
    /** The way to the next level; or each row of the table leads to one. */
    next?: Text
    open?: (row: Row) => Partial<Q>
  }
  /** The level below, and what it is asked. */
  open?: (row: Row) => Partial<Q>
}

/** A report that is walked level by level. `first` is its question, wherever it begins for this user. */
export interface WalkKind<Q extends WalkQuestion = WalkQuestion> {
  title: Text
  /** The pack of its texts. */
  pack: string
  /** Of when its figures are, where it says so. */
  service?: string
  /** Its periods, with days of the user's own, where it doesn't go by months. */
  periods?: readonly Period[]
  first: Q
  levels: Record<string, ShownLevel<Q>>
  /** What it can be narrowed by on its search page, and what that is before anybody has searched. */
  search?: { type: string; first: Partial<SearchFields> }
}
