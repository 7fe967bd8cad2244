import type { Answer, Parameters, ServicePrefix, Text, Translate } from '@/api'
import type { Ref } from 'vue'
import type { NumberInputOptions } from '@/common'
import type { PagedList } from '@/components'
import type { PageQuery } from '@/platform'
import type { SelectRequest, SelectRow, TreeSelectRequest } from '@/select'
import type { Scope } from '@/store'
import type { ChosenDays, Period, Span } from './periods'

/** What the functions of a `ListKind` can use. */
export interface ListContext {
  t: Translate
  scope: Scope
  /** Settings of the user's organisation. */
  parameters: Parameters
  /** The parameters in the page's address. */
  options: PageQuery
  /** The only warehouses to choose from, where `presets` has found some. */
  defaultStocks: SelectRow[]
}

interface Labelled {
  label: Text
}

/** One row of the filter sheet. Its fields are named as the service expects them. */
export type Filter<Q> =
  | (Labelled & {
      kind: 'dates'
      from: keyof Q
      to: keyof Q
      /** The first day that can be chosen. */ min?: () => Date
      required?: boolean
    })
  | (Labelled & {
      kind: 'text'
      field: keyof Q
      /** The maximum length. */ most?: number
      /** Accepts only a number. */ number?: NumberInputOptions
    })
  /** When the field is a list, several options can be chosen. */
  | (Labelled & { kind: 'choice'; field: keyof Q; options: { value: number; text: Text }[] })
  | PickFilter<Q>

type PickRequest = SelectRequest | TreeSelectRequest | undefined

/** A filter whose records are chosen on the select page, or in a tree. */
export interface PickFilter<Q> extends Labelled {
  kind: 'pick'
  key: string
  /** What was chosen: one value, or a list. */
  ids: keyof Q
  /** Its names, as a text or a list. Without one nothing is chosen, whatever `ids` says: 0 may be a choice, or none. */
  names: keyof Q
  /** The names as the sheet shows them, if not one after the other. */
  shown?: (names: string[]) => string
  /** The other fields that it fills, if another filter may fill them too: they are cleared together with the choice. */
  fills?: (keyof Q)[]
  /** Returns undefined when there is nothing to choose, after informing the user. */
  request: (query: Q, context: ListContext) => PickRequest | Promise<PickRequest>
  isLocked?: (context: ListContext) => boolean
  /** Can't be left empty: then it is as the list has begun. */
  required?: boolean
  /** Whether no organisation stands for the user's own. */
  isOwnWhenEmpty?: () => boolean
  /** What the user has to choose before this. */
  missing?: (query: Q, context: ListContext) => Text | undefined
  /** The fields that follow from the choice, of one row at least. Without any, nothing changes. */
  take: (rows: SelectRow[], context: ListContext, query: Q) => Partial<Q> | Promise<Partial<Q>>
}

/** The part of a list that its filter sheet uses. */
export interface FilterSheetOf<Q extends object = object> extends Pick<
  List<Q>,
  'shown' | 't' | 'filtersOpen' | 'draft' | 'isLocked' | 'firstOf' | 'pick' | 'resetFilters' | 'applyFilters'
> {
  readonly kind: { filters: Filter<Q>[] }
}

interface Tab<Q> {
  text: Text
  /** Use a getter for days that depend on today's date. */
  fields: Partial<Q>
  /** The number of its rows, once that is known. */
  count?: () => number | undefined
}

/** A page that creates a new record. */
export interface Way {
  text: Text
  address: string
  /** Another list: on a tablet it covers this one, and its records open beside it. */
  isList?: boolean
}

/** A part of the rows. Without a total, `hasMore` says whether there are more; without both, there are more as long as pages are full. */
export interface Found<Row, Totals = unknown> {
  items?: Row[] | null
  totalCount?: number
  hasMore?: boolean
  /** What the page says of all rows together, such as their sum: `list.rows.totals`. */
  totals?: Totals
}

/** `Reply` is what the service answers, for a kind that reads its rows itself. */
export interface ListKind<Q extends object, Row extends object, Totals = unknown, Reply = unknown> {
  /** The key of the page's rights: "transferOutOfStock". Without it, everybody who sees the list may add to it. */
  pageKey?: string
  /** One or several text packs that are searched before that of store affairs. */
  texts?: string | readonly string[]
  service?: ServicePrefix
  url?: string
  /** The request, if it isn't a POST to `url`. */
  ask?: (body: object, options: { signal: AbortSignal; lastKnown?: object }) => Promise<unknown>
  /** The fields with the position and number of rows, if not `SkipCount` and `MaxResultCount`. */
  pageFields?: readonly [skip: string, take: string]
  /** The first of them is a page number, from 1. */
  isNumbered?: boolean
  /** The number of rows in a request, if not ten. */
  pageSize?: number
  /** Loads all rows before any is shown, for a `rows` that adds data from the device and may filter by it. */
  isWhole?: boolean
  /** The fields of the request before the user has chosen anything. */
  query: (scope: Scope) => Q
  /** The fields to send, when the query has more than the service accepts. */
  sent?: (query: Partial<Q>) => object
  /** Returns what must be chosen in the filters before anything is requested. */
  needs?: (query: Partial<Q>) => Text | undefined
  /** Loads the list all the same until the user has chosen something. */
  asksAtOnce?: boolean
  /**
   * Reads the rows of an answer, when they aren't in `pagedResultDtoList` or at its top level, or need changes. A service may
   * leave out a list without rows.
   */
  rows?(reply: Answer<Reply>, query: Partial<Q>): Found<Row, Totals> | Promise<Found<Row, Totals>>
  /** The id by which the service knows a row, if not its `id`; never build it from names or dates. */
  idOf?: (row: Row) => string | number | undefined
  /** These records are needed without a network: the device stores the last answers. */
  isKept?: boolean
  /** The chain's settings that the list reads, with their defaults. */
  parameters?: Parameters
  /**
   * Sets filters such as the user's own warehouse, which stay after a reset. For users of a shop, a customer or a supplier they are
   * limits: emptied, they are as they were set here.
   */
  presets?: (query: Q, context: ListContext) => unknown
  /** The service itself returns only the user's rows, so no shop or customer has to be chosen first. */
  isOfUser?: boolean
  /** In a shop these are the records of its warehouse: a shop without one has none, and can't add any. */
  isOfStock?: boolean
  /** These are the records of shops alone: whoever works for a warehouse has none. */
  isOfShop?: boolean
  /** false: the page calls `begin` once it is ready, for example when a till knows its shop. */
  beginsItself?: boolean

  /** The fields that a reset of the filters leaves, where that isn't the query as the list begins. */
  afterReset?: () => Partial<Q>

  /** Each tab sets its fields in the request, and those of the chosen part. */
  tabs?: (Tab<Q> & { parts?: Tab<Q>[] })[]
  /** The index of the first tab to show, if not 0. */
  firstTab?: number
  /** The period that is offered above the list. */
  period?: {
    offers: readonly (Period | readonly [Period, Text])[]
    first: ChosenDays
    /** Also offers custom days, not before `min`. */
    custom?: boolean
    min?: () => Date
    /** The bounds as the service expects them. */
    fields: (days: Span, chosen: ChosenDays, now: Date) => Partial<Q>
  }
  /** The fields that can be searched. Their `also` replaces fields of the tab and the filters while there is a text. */
  search?: { field: keyof Q; text: Text; also?: Partial<Q> }[]
  filters?: Filter<Q>[]
  /** The orders that can be chosen; the first is the default. */
  orders?: Tab<Q>[]
  /** Why a query isn't allowed, if so. Called for every change, including the chosen period. */
  check?: (query: Q, t: Translate) => string | undefined
  /** Set in the query as soon as the user confirms the filter sheet, even an empty one. */
  confirmed?: Partial<Q>
  /** The text for a list without rows: "这段时间没有单据". */
  empty?: Text
  /** The text below the last row, if not the usual one. */
  end?: Text

  /** Requests only the record for which the page was opened. */
  single?: (id: number, context: ListContext) => Partial<Q>
  /** Requests only several records, whose codes are in the address as `billCodeList`, or their ids as `ids`. */
  several?: (named: string[], context: ListContext) => Partial<Q>
  /** The address of a record; the id 0 is a new one, without a row. Without this a tap opens nothing. */
  detail?: (id: number, context: ListContext, row?: Row) => string
  /** Opens a record that has no page, or without a row a new one. */
  open?: (row?: Row) => unknown
  /** false: on a tablet the first record isn't opened automatically. */
  opensFirst?: boolean
  /** What "+" creates. Missing where records are created elsewhere. */
  add?: {
    /** Checks before a new record; one that returns false has informed the user. */
    gates?: ((context: ListContext, query: Q) => Promise<boolean>)[]
    ways: (context: ListContext) => Way[]
  }
}

/** A filter that hides rows. */
export interface Narrowing {
  text: string
  /** The text of the button that removes it, where a cross doesn't say enough. */
  action?: string
  /** Without it the list can't load anything, so it isn't what hides rows. */
  isNeeded?: boolean
  remove: () => void
}

/** A list as its frame uses it. Made by `useList`. */
export interface List<Q extends object = object, Row extends object = object, Totals = unknown> {
  readonly kind: ListKind<Q, Row> & Required<Pick<ListKind<Q, Row>, 'filters' | 'search' | 'tabs'>>
  readonly rows: PagedList<Row> & {
    totals: Readonly<Ref<Totals | undefined>>
    loadAll: (most?: number) => Promise<void>
  }
  readonly shown: boolean
  /** Shows only the records for which the page was opened, until the user asks for something else. */
  only: boolean
  t: Translate
  /** The chain's settings that the kind reads. */
  readonly parameters: Parameters
  /** The present filters, without tab, days and search. */
  readonly query: Q
  tab: number
  /** The chosen part of the tab. */
  part: number
  days?: ChosenDays
  order: number
  /** The searched field, and the text. */
  searchField: keyof Q
  searchText: string
  /** The filter sheet is open and edits `draft`, which applies when the user confirms it. */
  filtersOpen: boolean
  draft: Q
  /** "+" offers several kinds of record. */
  waysOpen: boolean
  readonly ways: Way[]
  readonly canAdd: boolean
  /** The user has set filters, so not every record is shown. */
  readonly isFiltered: boolean
  /** The filters that the user can remove, including the initial days. */
  readonly narrowings: Narrowing[]
  /** A search finds nothing older than the days above the list, and these can go back further. */
  readonly hidesOlder: boolean
  /** Removes the filters that can be removed, and shows older days. Where there are neither, it ends the search. */
  widen: () => void
  /** The error, when data that the request needs could not be loaded. */
  readonly failed: unknown
  /** What the user must choose on the launcher first. */
  readonly missing?: Text
  /** What the user must choose in the filters first. */
  readonly lacking?: Text
  begin: () => Promise<void>
  /** Opens a record beside the list; without a row, a new one. */
  goDetail: (row?: Row) => void
  /** Sets fields by a control beside the list, such as its year. They are no filters: a reset leaves them. */
  set: (fields: Partial<Q>) => void
  /** undefined where a row can only be recognised by its position. */
  keyOf: (row: Row) => string | undefined
  add: () => Promise<void>
  openWay: (way: Way) => void
  openFilters: () => void
  isLocked: (pick: PickFilter<Q>) => boolean
  /** The value with which the list has begun. */
  firstOf: (field: keyof Q) => unknown
  pick: (pick: PickFilter<Q>) => void
  resetFilters: () => void
  applyFilters: () => void
}
