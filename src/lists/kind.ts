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
      /** The maximum length. */ maxLength?: number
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
  /** The field with the ids of the chosen records: a single value or a list. */
  ids: keyof Q
  /**
   * The field with the names of the chosen records, as a text or a list. If it is empty, nothing is chosen, whatever `ids`
   * contains: 0 may be a choice, or none.
   */
  names: keyof Q
  /** Writes the names for the filter sheet. By default they are listed one after the other. */
  formatNames?: (names: string[]) => string
  /** Other fields that this filter sets. Only needed if another filter may set them, too. They are cleared together with the choice. */
  fills?: (keyof Q)[]
  /** Returns undefined when there is nothing to choose, after informing the user. */
  request: (query: Q, context: ListContext) => PickRequest | Promise<PickRequest>
  isLocked?: (context: ListContext) => boolean
  /** Can't be left empty: an emptied filter gets its initial value again. */
  required?: boolean
  /** Whether an empty value means the user's own organisation. */
  isOwnWhenEmpty?: () => boolean
  /** What the user has to choose before this. */
  needs?: (query: Q, context: ListContext) => Text | undefined
  /** Returns the fields that follow from one or more chosen rows. If it returns no fields, nothing changes. */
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
  /** The fields that the tab sets in the request. Use a getter for days that depend on today's date. */
  fields: Partial<Q>
  /** The number of rows on the tab, once it is known. */
  count?: () => number | undefined
}

/** A page that creates a new record. */
export interface Way {
  text: Text
  address: string
  /** Set if the page is another list. On a tablet it then covers this list, and its records open beside it. */
  isList?: boolean
}

/**
 * A part of the rows. If `totalCount` is missing, `hasMore` says whether there are more rows. If both are missing, a full
 * page means that there are more.
 */
export interface Found<Row, Totals = unknown> {
  items?: Row[] | null
  totalCount?: number
  hasMore?: boolean
  /** Values for all rows together, such as their sum: `list.rows.totals`. */
  totals?: Totals
}

/** Describes a list. `Reply` is the type of the service's response, for a kind that reads its rows with `rows`. */
export interface ListKind<Q extends object, Row extends object, Totals = unknown, Reply = unknown> {
  /** The key of the page's rights, such as "transferOutOfStock". Without it, every user who sees the list may add records. */
  pageKey?: string
  /** One or several text packs that are searched before that of store affairs. */
  texts?: string | readonly string[]
  service?: ServicePrefix
  url?: string
  /** The request, if it isn't a POST to `url`. */
  ask?: (body: object, options: { signal: AbortSignal; lastKnown?: object }) => Promise<unknown>
  /** The fields with the position and number of rows, if not `SkipCount` and `MaxResultCount`. */
  pageFields?: readonly [skip: string, take: string]
  /** The first of the `pageFields` is a page number, counted from 1. */
  isNumbered?: boolean
  /** The number of rows in a request, if not ten. */
  pageSize?: number
  /** Loads all rows before any is shown, for a `rows` that adds data from the device and may filter by it. */
  isWhole?: boolean
  /** The fields of the request before the user has chosen anything. */
  query: (scope: Scope) => Q
  /** The fields to send, when the query has more than the service accepts. */
  sentFields?: (query: Partial<Q>) => object
  /** Returns what must be chosen in the filters before anything is requested. */
  needs?: (query: Partial<Q>) => Text | undefined
  /** Loads the list even while `needs` isn't met. Only the filter sheet can't be confirmed then. */
  asksAtOnce?: boolean
  /**
   * Reads the rows of a response. Only needed if the rows aren't in `pagedResultDtoList` or at the top level, or have to be
   * changed. A service may leave out an empty list.
   */
  rows?(reply: Answer<Reply>, query: Partial<Q>): Found<Row, Totals> | Promise<Found<Row, Totals>>
  /** The id by which the service knows a row, if not its `id`; never build it from names or dates. */
  idOf?: (row: Row) => string | number | undefined
  /** These records are needed without a network: the device stores the last answers. */
  isKept?: boolean
  /** The chain's settings that the list reads, with their defaults. */
  parameters?: Parameters
  /**
   * Sets filters such as the user's own warehouse, which stay after a reset. For users of a shop, a customer or a supplier
   * they are limits: when emptied, they get these values again.
   */
  presets?: (query: Q, context: ListContext) => unknown
  /** The service itself returns only the user's rows, so no shop or customer has to be chosen first. */
  isOfUser?: boolean
  /** The records of warehouses. In a shop they are those of its warehouse; a shop without one has none, and can't add any. */
  isOfStock?: boolean
  /** These are records of shops only: a user who works for a warehouse has none. */
  isOfShop?: boolean
  /** If false, the list doesn't load by itself. The page calls `begin` once it is ready, for example when a till knows its shop. */
  beginsItself?: boolean

  /** The fields that a reset sets to other values than the initial query has. */
  afterReset?: () => Partial<Q>

  /** The tabs above the list. Each tab sets its fields in the request, and so does the chosen part of the tab. */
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
    /** Returns the first and last day in the fields and the format that the service expects. */
    fields: (days: Span, chosen: ChosenDays, now: Date) => Partial<Q>
  }
  /** The fields that can be searched. While there is a search text, `also` replaces fields of the tab and the filters. */
  search?: { field: keyof Q; text: Text; also?: Partial<Q> }[]
  filters?: Filter<Q>[]
  /** The orders that can be chosen; the first is the default. */
  orders?: Tab<Q>[]
  /** Why a query isn't allowed, if so. Called for every change, including the chosen period. */
  check?: (query: Q, t: Translate) => string | undefined
  /** Fields that are set in the query when the user confirms the filter sheet, even if no filter is set. */
  confirmed?: Partial<Q>
  /** The text for a list without rows: "这段时间没有单据". */
  empty?: Text
  /** The text below the last row, if not the usual one. */
  end?: Text

  /** Returns a query for the one record for which the page was opened. */
  single?: (id: number, context: ListContext) => Partial<Q>
  /** Returns a query for several records, whose codes are in the page's address as `billCodeList`, or whose ids are there as `ids`. */
  several?: (named: string[], context: ListContext) => Partial<Q>
  /** The address of a record; a new one has the id 0 and no row. Without `detail` or `open`, a tap does nothing. */
  detail?: (id: number, context: ListContext, row?: Row) => string
  /** Opens a record that has no page of its own. Without a row, it opens a new record. */
  open?: (row?: Row) => unknown
  /** false: on a tablet the first record isn't opened automatically. */
  opensFirst?: boolean
  /** What "+" creates. Missing where records are created elsewhere. */
  add?: {
    /** Checks that run before a new record is created. A check that returns false has told the user why. */
    gates?: ((context: ListContext, query: Q) => Promise<boolean>)[]
    ways: (context: ListContext) => Way[]
  }
}

/** A filter that hides rows. */
export interface Narrowing {
  text: string
  /** The text of the button that removes the filter, if a cross isn't clear enough. */
  action?: string
  /** The list can't load anything without this filter, so removing it wouldn't show more rows. */
  isNeeded?: boolean
  remove: () => void
}

/** A list as its own composables see it. */
export type Writable<L> = { -readonly [K in keyof L]: L[K] }

/** A list as its frame uses it. Made by `useList`. */
export interface List<Q extends object = object, Row extends object = object, Totals = unknown> {
  readonly kind: ListKind<Q, Row> & Required<Pick<ListKind<Q, Row>, 'filters' | 'search' | 'tabs'>>
  readonly rows: PagedList<Row> & {
    totals: Readonly<Ref<Totals | undefined>>
    loadAll: (most?: number) => Promise<void>
  }
  readonly shown: boolean
  /** Shows only the records for which the page was opened, until the user asks for something else. */
  followsAddress: boolean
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
  /** Whether the sheet is open in which the user chooses what kind of record "+" creates. */
  waysOpen: boolean
  readonly ways: Way[]
  readonly canAdd: boolean
  /** The user has set filters, so not every record is shown. */
  readonly isFiltered: boolean
  /** The filters that the user can remove, including the initial days. */
  readonly narrowings: Narrowing[]
  /** Whether a search could find more if the period above the list were extended to earlier days. */
  readonly hidesOlder: boolean
  /** Removes the filters that can be removed, and shows older days. Where there are neither, it ends the search. */
  widen: () => void
  /** The error, when data that the request needs could not be loaded. */
  readonly failed: unknown
  /** What the user must choose on the launcher before the list can be loaded. */
  readonly missingPlace?: Text
  /** What the user must choose in the filters before the list can be loaded. */
  readonly lacking?: Text
  begin: () => Promise<void>
  /** Opens a record beside the list; without a row, a new one. */
  goDetail: (row?: Row) => void
  /**
   * Sets fields of the query that have a control beside the list, such as its year. They aren't filters, so a reset doesn't
   * change them.
   */
  set: (fields: Partial<Q>) => void
  /** Identifies a row. Undefined if the row can only be recognised by its position. */
  keyOf: (row: Row) => string | undefined
  add: () => Promise<void>
  openWay: (way: Way) => void
  openFilters: () => void
  isLocked: (pick: PickFilter<Q>) => boolean
  /** The initial value of a field. */
  firstOf: (field: keyof Q) => unknown
  pick: (pick: PickFilter<Q>) => void
  resetFilters: () => void
  applyFilters: () => void
}
