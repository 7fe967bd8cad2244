import type { Parameters, ServicePrefix, Translate } from '@/api'
import type { PagedList, PageOfRows } from '@/components'
import type { PageQuery } from '@/platform'
import type { SelectRequest, SelectRow } from '@/select'
import type { Scope } from '@/store'
import type { Text } from '../billTexts'

export interface ListedBill {
  id: number
}

/** What the functions of a list may look at. */
export interface ListContext {
  scope: Scope
  /** Of the user's organisation. */
  parameters: Parameters
  /** The page's own options. */
  options: PageQuery
  /** Warehouses to choose from in place of all, where `presets` found some. */
  defaultStocks: SelectRow[]
}

interface Labelled {
  label: Text
}

/** One row of the filter sheet. The fields it fills are spelt as the service wants them. */
export type Filter<Q> =
  | (Labelled & { kind: 'dates'; from: keyof Q; to: keyof Q; /** The first day that can be chosen. */ min?: () => Date; required?: boolean })
  | (Labelled & { kind: 'text'; field: keyof Q })
  | (Labelled & { kind: 'status'; field: keyof Q })
  /** A field that holds a list takes several of them. */
  | (Labelled & { kind: 'choice'; field: keyof Q; options: { value: number; text: Text }[] })
  | PickFilter<Q>

/** A filter whose records are picked, several at a time, on the select page. */
export interface PickFilter<Q> extends Labelled {
  kind: 'pick'
  key: string
  /** The field that names what was picked. */
  names: keyof Q
  request: (query: Q, context: ListContext) => SelectRequest
  isLocked?: (context: ListContext) => boolean
  /** What the user must choose before this. */
  missing?: (query: Q, context: ListContext) => Text | undefined
  take: (rows: SelectRow[], context: ListContext, query: Q) => Partial<Q> | Promise<Partial<Q>>
}

/** What the filter sheet needs of its list. */
export interface FilterSheet<Q extends object = object> extends Pick<BillList<Q>, 'shown' | 't' | 'filtersOpen' | 'draft' | 'isLocked' | 'pick' | 'resetFilters' | 'applyFilters'> {
  readonly kind: { filters: Filter<Q>[] }
}

interface Tab<Q> {
  text: Text
  /** Days that go on while the list is open are a getter. */
  fields: Partial<Q>
  /** How many bills stand under it, once that is known. */
  count?: () => number | undefined
}

/** A way to a new bill. */
export interface Way {
  text: Text
  address: string
  /** On a tablet it opens over the list: it is another list, whose bills open beside it. */
  isList?: boolean
}

export interface BillListKind<Q extends object, Row extends ListedBill> {
  /** Names the rights, where there are any: "transferOutOfStock". */
  pageKey?: string
  url: string
  /** Where it is asked, if not of the inventory service. */
  service?: ServicePrefix
  /** The pack with its texts, if not that of store affairs. */
  texts?: string
  /** The record that is sent, as it stands before anybody has chosen anything. */
  query: (scope: Scope) => Q
  /** What is sent of the record, where it holds more than the service takes. */
  sent?: (query: Partial<Q>) => object
  /** Names what must be chosen in the filters before anything is asked. */
  needs?: (query: Partial<Q>) => Text | undefined
  /** It is listed all the same until the user has chosen something himself. */
  asksAtOnce?: boolean
  /** The rows of an answer, where they don't stand under `pagedResultDtoList` or at its top, or need a hand. */
  rows?: (answer: unknown, query: Partial<Q>) => PageOfRows<Row> | Promise<PageOfRows<Row>>
  /** Settings that the list reads, with their defaults. */
  parameters?: Parameters
  /** What the user may not take back: his own warehouse, his organisation. Holds after a reset too. */
  presets?: (query: Q, context: ListContext) => unknown
  /** Each lays its fields over the record, and those of one of its parts. */
  tabs: (Tab<Q> & { parts?: Tab<Q>[] })[]
  /** The place of the tab that the list begins with, if not the first. */
  firstTab?: number
  /** The fields that name the part of the list, if not `SkipCount` and `MaxResultCount`. */
  pageFields?: [skip: string, take: string]
  /** Bills asked for at once, if not ten. */
  pageSize?: number
  /** All bills are asked for before any is shown: `rows` adds to them what only the device knows, and may filter by it. */
  isWhole?: boolean
  /** What may be searched for. */
  search: { field: keyof Q; text: Text }[]
  filters: Filter<Q>[]
  /** A remark is only looked for within 30 days: between these dates, which the message names. */
  remarkSpan?: { remark: keyof Q; from: keyof Q; to: keyof Q; dateName: Text }
  /** Asks for the one bill that the page was opened for. */
  single?: (id: number, context: ListContext) => Partial<Q>
  /** The same for several, whose numbers the address has under `billCodeList`. */
  several?: (billCodes: string[], context: ListContext) => Partial<Q>
  /** The address of a bill; 0 is a new one, which has no row. */
  detail: (id: number, context: ListContext, row?: Row) => string
  /** false: on a tablet no bill opens by itself. */
  opensFirst?: boolean
  /** These bills are worked on without a network: the last answers stay on the device. */
  isKept?: boolean
  /** What "+" offers. Nothing where bills are made elsewhere. */
  add?: {
    /** Each answers whether to go on, and has told the user if not. */
    gates?: ((context: ListContext, query: Q) => Promise<boolean>)[]
    ways: (context: ListContext) => Way[]
  }
}

/** A list as its frame sees it. Made by `useBillList`. */
export interface BillList<Q extends object = object, Row extends ListedBill = ListedBill> {
  readonly kind: BillListKind<Q, Row>
  readonly rows: PagedList<Row>
  readonly shown: boolean
  t: Translate
  /** The settings that the kind reads. */
  readonly parameters: Parameters
  /** What is asked for now, without tab and search. */
  readonly query: Q
  tab: number
  /** Of the tab's parts, the chosen one. */
  part: number
  /** What the search box looks in, and for. */
  searchField: keyof Q
  searchText: string
  /** The filter sheet is open on `draft`, which counts once it is confirmed. */
  filtersOpen: boolean
  draft: Q
  /** "+" offers more than one way. */
  waysOpen: boolean
  readonly ways: Way[]
  readonly canAdd: boolean
  /** The filters hold more than the presets: not every bill is shown. */
  readonly isFiltered: boolean
  /** The days that the list begins with, as long as nobody has changed them: older bills are not shown. */
  readonly lastDays?: number
  showOlder: () => void
  /** What the list must know before it can ask could not be learnt. */
  readonly failed: boolean
  /** What the user must choose on the launcher before the list can ask. */
  readonly missing?: Text
  /** What he must choose in the filters first. */
  readonly lacking?: Text
  begin: () => Promise<void>
  goDetail: (row: Row) => void
  addressOf: (row: Row) => string
  add: () => Promise<void>
  openWay: (way: Way) => void
  openFilters: () => void
  isLocked: (pick: PickFilter<Q>) => boolean
  pick: (pick: PickFilter<Q>) => void
  resetFilters: () => void
  applyFilters: () => void
}
