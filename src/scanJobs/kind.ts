import type { ServicePrefix, Translate, Text } from '@/api'
import type { Filter } from '@/bills/list'
import type { ScanWork } from '@/localdb'
import type { JobLine } from './jobTables'

/** The bill that is scanned, as the list hands it over. */
export interface SourceBill {
  id: number
  code: string
  qty: number
  businessStatus: number
  manualCode: string
  remark: string
  /** The sender and receiver of its goods, as the list shows them. */
  between: string
  /** When an arrival was last checked. It changes with its lines. */
  checkTime: string
  /** The organisation that sells, for the bills of wholesale. */
  saleOuId: number
  /** The warehouse that it names. */
  stockId: number
  stockName: string
}

/** A line as it is submitted. */
export interface CountedLine {
  skuId: number
  productId: number
  unitId: number
  batchNo: string
  qty: number
  /** The codes of single pieces. */
  codes: string[]
}

export type ListQuery = Record<string, unknown>

/** The list of the bills that can be scanned. */
export interface SourceList {
  service: ServicePrefix
  url: string
  /** The list's query, with the service's own field names. */
  query: (ouId: number, ouName: string) => ListQuery
  /** The fields for the warehouse in which the user scans, and for its name. */
  warehouse: {
    id: string
    name: string
    isList?: boolean
    /** The user may choose another warehouse that the user works for. */
    isFree?: boolean
    /** Without a warehouse, the bills of all warehouses are listed. */
    isOptional?: boolean
  }
  dates: [from: string, to: string]
  search: { field: string; text: Text }[]
  filters?: Filter<ListQuery>[]
  /**
   * The list shows one business status at a time, beginning with the first. `statusField` names the field of a row that
   * has the status.
   */
  statuses: [value: number, text: Text][]
  statusField?: string
  /** Whether part of a bill has been booked already. Its row only has the original quantity. */
  isPartly?: (row: SourceItem) => boolean
  /** How many of a row's pieces have come in already, by its own form: they are not to be scanned. */
  received?: (row: SourceItem) => number
  /** The field of a row that identifies the bill. */
  idField?: string
  /** The paging fields of the request, and the page size, if they aren't `skipCount`, `maxResultCount` and 999. */
  pageFields?: [skip: string, take: string]
  pageSize?: number
  /** The service always returns its first bills only, whatever page is requested. */
  hasOnePage?: true
  /** Whether the bill is offered: not if others work on it. */
  isFree?: (row: SourceItem) => boolean
  /** The sender and receiver of its goods. */
  between: (row: ListedSource) => string
  /** Further facts on the bill's card. */
  notes?: { field: string; text: Text }[]
}

export interface ListedSource extends Record<string, unknown> {
  id: number
  counted: number
  wanted: number
  isPartly: boolean
  scanStatus: number
}

export interface ScanKind {
  work: ScanWork
  title: Text
  /** The common beginning of the addresses of its pages. */
  route: string
  /** The parameter that holds the bill's number. */
  codeName: 'billCode' | 'billNo'
  list: SourceList
  /** The lines of the bill. `spec` and `qty` name the fields that hold colour with size, and the quantity. */
  lines: {
    endpoint: [method: 'get' | 'post', service: ServicePrefix, url: string]
    queryOf: (id: number) => object
    spec: string
    qty: string[]
  }
  /** The message for a piece that is too many. */
  tooMany: Text
  submit: {
    service: ServicePrefix
    url: string
    /** The address when the chain's setting is on. */
    urlWhenSet?: string
    /** The request names the user's group and the warehouse. */
    needsPlace?: boolean
    body: (bill: SourceBill, lines: CountedLine[], context: SubmissionContext) => object
  }
  /** A setting of the chain that changes how the work ends. */
  setting?: 'Sale0025' | 'Sale0026'
  /** Only one user at a time works on the bill. `holder` is the field with that user's id, `as` what a claim sends. */
  claim?: { holder: string; as: () => object }
  /**
   * Submitting closes the bill of `pageKey`, whatever is missing. It may already have pieces that were counted
   * elsewhere: `received` returns their number, `codes` their codes.
   */
  closes?: {
    pageKey: string
    received: (id: number) => Promise<number>
    codes: (id: number, barcode: string, timeout: number) => Promise<Set<string>>
  }
  /** The bills are long: lines are reused, counts stored a few at a time, and the end of the work is reported later. */
  isLong?: boolean
  /** The goods leave the warehouse, so a piece must be in stock. */
  goesOut?: boolean
  /** Pieces picked by a colleague are counted again. */
  isReview?: boolean
}

export interface SubmissionContext {
  t: Translate
  groupId: number
  stockId: number
}

export type SourceItem = Partial<Record<string, unknown>>
export type ScanLine = JobLine & { key: string }
