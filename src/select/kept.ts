import { stored } from '@/platform'

/**
 * What an opener asks of the tree select page, under `selectSetting`. The answer comes under `selectResult`:
 * see `usePicks`.
 */
export interface TreeSelectRequest {
  title: string
  /** Echoed in the answer, so that a page can tell its fields apart. */
  key: string
  /** The whole address of the list service, as `serviceUrl` makes it. */
  url: string
  type: 'get' | 'post'
  params?: Record<string, unknown>
  /** Shows the search box. The row field it looks in when that is `label`, else the request field it is sent in. */
  queryKey?: string
  /** The row fields that name a node, identify it, and hold what is below it. */
  label: string
  value: string
  childrenKey?: string
  multiple: boolean
  /** The keys of what is ticked already. */
  ticked?: (string | number)[]
  /** Nothing is an answer, too: what was chosen can be taken back. */
  mayEmpty?: boolean
  /** What has others below it can't be chosen itself. */
  onlyLeaves?: boolean
  /** How many levels are offered. */
  levelNo?: number
  placeholderText?: string
  buttonText?: string
  buttonTextAll?: string
}

export type SelectRow = Record<string, unknown>

/** What an opener asks of the select page `pages/inv/select/select`, which lists flat records in two columns. */
export interface SelectRequest {
  /** Echoed in the answer, so that a page can tell its fields apart. */
  key: string
  title?: string
  /** A language key for the kind of record, laid into the pack's "select …". */
  titleLangKey?: string
  /** A kind of record that the page knows how to ask for: "ou", "stock", "contact", "shop", "employee", "dict" … */
  control?: string
  type?: 'get' | 'post'
  url?: string
  params?: Record<string, unknown>
  /** The request field that takes the search text. */
  queryKey?: string
  /** Rows to offer without asking the back end; `defaultStocks` comes before any request. */
  options?: SelectRow[]
  defaultStocks?: SelectRow[]
  leftProp?: string
  rightProp?: string
  leftLabel?: string
  rightLabel?: string
  multiple?: boolean
  /** The field that tells rows apart; "id" without one. */
  selectKey?: string
  /** One tap chooses; false when the user marks a row and confirms. */
  immediateChoose?: boolean
  buttonText?: string
  colseAllCheck?: boolean
  /** Those that are chosen already, with the fields that the opener needs back: their page of the list may never be asked for. */
  ticked?: SelectRow[]
  /** The row that is chosen now. */
  selected?: { prop: string; value: unknown }
  /** Nothing is an answer, too: what was chosen can be taken back. */
  mayEmpty?: boolean
  /** Whose records they are, where that is told above them. */
  ouName?: string
  /** The property whose value is chosen. */
  propertyId?: number
  /** The page that lists them, if not the usual one. */
  page?: string
  /** Narrows the rows for customer users, and for store users, to what is theirs. */
  contactControl?: boolean | 'out' | 'in'
  shopControl?: boolean | 'byShopWorkProperty'
}

export interface TreeChoice<Row = SelectRow> {
  key: string | number
  name: string
  /** The row as the service gave it; one of several comes without the rows below it. */
  source: Row
}

export const selectSetting = stored<TreeSelectRequest | SelectRequest>('selectSetting', {
  in: 'session',
  until: 'signOut',
})
/** `data` is one choice, or with `multiple` always a list. It is an empty one where what was chosen is taken back. */
export const selectResult = stored<{ key: string; data: unknown }>('selectResult', { in: 'session', until: 'signOut' })
