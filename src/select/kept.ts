import { stored } from '@/platform'

/**
 * The request to the tree select page, stored under `selectSetting`. The answer is stored under `selectResult`:
 * see `usePicks`.
 */
export interface TreeSelectRequest {
  title: string
  /** Returned with the answer, so that a page can tell its fields apart. */
  key: string
  /** The complete address of the list's service, as `serviceUrl` returns it. */
  url: string
  type: 'get' | 'post'
  params?: Record<string, unknown>
  /** Shows the search box. The field in `label` searches the loaded rows; any other is the request field for the text. */
  queryKey?: string
  /** The row fields with a node's name, its id and its children. */
  label: string
  value: string
  childrenKey?: string
  multiple: boolean
  /** The keys of the ticked nodes. */
  ticked?: (string | number)[]
  /** The user can also clear the choice. */
  mayEmpty?: boolean
  /** Only nodes without children can be chosen. */
  onlyLeaves?: boolean
  /** How many levels are offered. */
  levelNo?: number
  placeholderText?: string
  buttonText?: string
  buttonTextAll?: string
}

export type SelectRow = Record<string, unknown>

/** The request to the select page `pages/inv/select/select`, which lists flat records in two columns. */
export interface SelectRequest {
  /** Returned with the answer, so that a page can tell its fields apart. */
  key: string
  title?: string
  /** The text key of the kind of record, inserted into the pack's "select …". */
  titleLangKey?: string
  /** A kind of record that the page knows: "ou", "stock", "contact", "shop", "employee", "dict" … */
  control?: string
  type?: 'get' | 'post'
  url?: string
  params?: Record<string, unknown>
  /** The request field for the search text. */
  queryKey?: string
  /** Rows to offer without asking the back end; `defaultStocks` takes precedence over any request. */
  options?: object[]
  defaultStocks?: object[]
  leftProp?: string
  rightProp?: string
  leftLabel?: string
  rightLabel?: string
  multiple?: boolean
  /** The field that identifies rows; "id" by default. */
  selectKey?: string
  /** One tap chooses; with false the user marks a row and confirms. */
  immediateChoose?: boolean
  buttonText?: string
  colseAllCheck?: boolean
  /** The rows that are already chosen, with the fields that the opener needs back: their page of the list may never be loaded. */
  ticked?: SelectRow[]
  /** Notes on some choices, by their ids: shown below their names. */
  notes?: Record<string, string>
  /** The field that is such a note, where the names may be the same. */
  noteProp?: string
  /** The present choice. */
  selected?: { prop: string; value: unknown }
  /** The user can also clear the choice. */
  mayEmpty?: boolean
  /** Shown above the list: whose records they are. */
  ouName?: string
  /** The property whose value is chosen. */
  propertyId?: number
  /** The page that lists them, if not the usual one. */
  page?: string
  /** Restricts the rows for customers' users and store users to their own. */
  contactControl?: boolean | 'out' | 'in'
  shopControl?: boolean | 'byShopWorkProperty'
}

export interface TreeChoice<Row = SelectRow> {
  key: string | number
  name: string
  /** The row as the service returned it; with `multiple` without its children. */
  source: Row
}

export const selectSetting = stored<TreeSelectRequest | SelectRequest>('selectSetting', {
  in: 'session',
  until: 'signOut',
})
/** `data` is one choice, or with `multiple` always a list. When the choice was cleared it is an empty list. */
export const selectResult = stored<{ key: string; data: unknown }>('selectResult', { in: 'session', until: 'signOut' })
