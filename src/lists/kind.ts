import type { Parameters, ServicePrefix, Text, Translate } from '@/api'
import type { NumberInputOptions } from '@/common'
import type { PagedList } from '@/components'
import type { PageQuery } from '@/platform'
import type { SelectRequest, SelectRow, TreeSelectRequest } from '@/select'
import type { Scope } from '@/store'
import type { ChosenDays, Period, Span } from './periods'

/** What the functions of a list may look at. */
export interface ListContext {
  t: Translate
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
      /** Letters that fit. */ most?: number
      /** Only a number may be typed. */ number?: NumberInputOptions
    })
  /** A field that holds a list takes several of them. */
  | (Labelled & { kind: 'choice'; field: keyof Q; options: { value: number; text: Text }[] })
  | PickFilter<Q>

type PickRequest = SelectRequest | TreeSelectRequest | undefined

/** A filter whose records are picked on the select page, or in a tree. */
export interface PickFilter<Q> extends Labelled {
  kind: 'pick'
  key: string
  /** The field that names what was picked. */
  names: keyof Q
  /** The others that it fills, where another filter may fill them too: they are emptied with its name. */
  fills?: (keyof Q)[]
  /** Nothing where there is none to choose, and the user has been told. */
  request: (query: Q, context: ListContext) => PickRequest | Promise<PickRequest>
  isLocked?: (context: ListContext) => boolean
  /** Must not stay empty. */
  required?: boolean
  /** What the user must choose before this. */
  missing?: (query: Q, context: ListContext) => Text | undefined
  take: (rows: SelectRow[], context: ListContext, query: Q) => Partial<Q> | Promise<Partial<Q>>
}

/** What the filter sheet needs of its list. */
export interface FilterSheetOf<Q extends object = object> extends Pick<
  List<Q>,
  'shown' | 't' | 'filtersOpen' | 'draft' | 'isLocked' | 'pick' | 'resetFilters' | 'applyFilters'
> {
  readonly kind: { filters: Filter<Q>[] }
}

interface Tab<Q> {
  text: Text
  /** Days that go on while the list is open are a getter. */
  fields: Partial<Q>
  /** How many rows stand under it, once that is known. */
  count?: () => number | undefined
}

/** A way to a new record. */
export interface Way {
  text: Text
  address: string
  /** On a tablet it opens over the list: it is another list, whose records open beside it. */
  isList?: boolean
}

/** Some of the rows. A service that doesn't count them says whether there are more; one that says nothing has more as long as its pages are full. */
export interface Found<Row> {
  items: Row[] | null
  totalCount?: number
  hasMore?: boolean
}

export interface ListKind<Q extends object, Row extends object> {
  /** Names the rights: "transferOutOfStock". Without it there are none, and whoever sees the list may add to it. */
  pageKey?: string
  /** The pack with its texts, or several, before that of store affairs. */
  texts?: string | readonly string[]
  service?: ServicePrefix
  url?: string
  /** How it is asked, if not by a POST to `url`. */
  ask?: (body: object, options: { signal: AbortSignal; lastKnown?: object }) => Promise<unknown>
  /** The fields that name the part of the list, if not `SkipCount` and `MaxResultCount`. */
  pageFields?: readonly [skip: string, take: string]
  /** The first of them is the number of a page, from 1. */
  isNumbered?: boolean
  /** Rows asked for at once, if not ten. */
  pageSize?: number
  /** All rows are asked for before any is shown: `rows` adds to them what only the device knows, and may filter by it. */
  isWhole?: boolean
  /** The record that is sent, as it stands before anybody has chosen anything. */
  query: (scope: Scope) => Q
  /** What is sent of the record, where it holds more than the service takes. */
  sent?: (query: Partial<Q>) => object
  /** Names what must be chosen in the filters before anything is asked. */
  needs?: (query: Partial<Q>) => Text | undefined
  /** It is listed all the same until the user has chosen something himself. */
  asksAtOnce?: boolean
  /** The rows of an answer, where they don't stand under `pagedResultDtoList` or at its top, or need a hand. */
  rows?: (answer: unknown, query: Partial<Q>) => Found<Row> | Promise<Found<Row>>
  /** The number by which the service knows a row, if not its `id`; never made up from names or dates. */
  idOf?: (row: Row) => string | number | undefined
  /** These records are worked on without a network: the last answers stay on the device. */
  isKept?: boolean
  /** Settings that the list reads, with their defaults. */
  parameters?: Parameters
  /** What the user may not take back: his own warehouse, his organisation. Holds after a reset too. */
  presets?: (query: Q, context: ListContext) => unknown
  /** Its service knows whose rows these are: no shop or customer has to be chosen first. */
  isOfUser?: boolean
  /** false: `begin` is called once what it stands on is there, such as a till with its shop. */
  beginsItself?: boolean

  /** Each lays its fields over the record, and those of one of its parts. */
  tabs?: (Tab<Q> & { parts?: Tab<Q>[] })[]
  /** The place of the tab that the list begins with, if not the first. */
  firstTab?: number
  /** The days that it is asked for, where they are offered above it. */
  period?: {
    offers: readonly (Period | readonly [Period, Text])[]
    first: ChosenDays
    /** Offers days of the user's own, the first of them not before `min`. */
    custom?: boolean
    min?: () => Date
    /** The bounds as the service wants them. */
    fields: (days: Span, chosen: ChosenDays, now: Date) => Partial<Q>
  }
  /** What may be searched for. */
  search?: { field: keyof Q; text: Text }[]
  filters?: Filter<Q>[]
  /** In what order the rows may stand; the first is the usual one. */
  orders?: Tab<Q>[]
  /** Why this can't be asked for. Every change comes through here, with the days of the chosen period. */
  check?: (query: Q, t: Translate) => string | undefined
  /** The words for a list without rows: "这段时间没有单据". */
  empty?: Text
  /** Those below the last row, if not the usual ones. */
  end?: Text

  /** Asks for the one record that the page was opened for. */
  single?: (id: number, context: ListContext) => Partial<Q>
  /** The same for several, whose numbers the address has under `billCodeList`. */
  several?: (billCodes: string[], context: ListContext) => Partial<Q>
  /** The address of a record; 0 is a new one, which has no row. Without it a tap opens nothing. */
  detail?: (id: number, context: ListContext, row?: Row) => string
  /** Opens a record that has no page, or without a row a new one. */
  open?: (row?: Row) => unknown
  /** false: on a tablet no record opens by itself. */
  opensFirst?: boolean
  /** What "+" offers. Nothing where the records are made elsewhere. */
  add?: {
    /** Each answers whether to go on, and has told the user if not. */
    gates?: ((context: ListContext, query: Q) => Promise<boolean>)[]
    ways: (context: ListContext) => Way[]
  }
}

/** Something that keeps rows out of sight. */
export interface Narrowing {
  text: string
  /** What taking it away means, where that says more than its cross. */
  deed?: string
  /** Without it the list asks for nothing: it isn't what hides rows. */
  isNeeded?: boolean
  remove: () => void
}

/** A list as its frame sees it. Made by `useList`. */
export interface List<Q extends object = object, Row extends object = object> {
  readonly kind: ListKind<Q, Row> & Required<Pick<ListKind<Q, Row>, 'filters' | 'search' | 'tabs'>>
  readonly rows: PagedList<Row>
  readonly shown: boolean
  t: Translate
  /** The settings that the kind reads. */
  readonly parameters: Parameters
  /** What is asked for now, without tab, days and search. */
  readonly query: Q
  tab: number
  /** Of the tab's parts, the chosen one. */
  part: number
  days?: ChosenDays
  order: number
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
  /** The filters hold more than the presets: not every record is shown. */
  readonly isFiltered: boolean
  /** What the user may take away again, the days that the list begins with too. */
  readonly narrowings: Narrowing[]
  /** Takes all of it away, and the search. */
  widen: () => void
  /** What the list must know before it can ask could not be learnt. */
  readonly failed: unknown
  /** What the user must choose on the launcher before the list can ask. */
  readonly missing?: Text
  /** What he must choose in the filters first. */
  readonly lacking?: Text
  begin: () => Promise<void>
  /** Opens a record beside the list; without a row, a new one. */
  goDetail: (row?: Row) => void
  /** Nothing where a row is known by its place alone. */
  keyOf: (row: Row) => string | undefined
  add: () => Promise<void>
  openWay: (way: Way) => void
  openFilters: () => void
  isLocked: (pick: PickFilter<Q>) => boolean
  pick: (pick: PickFilter<Q>) => void
  resetFilters: () => void
  applyFilters: () => void
}
