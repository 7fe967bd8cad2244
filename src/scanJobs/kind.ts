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
  /** Between whom its goods go, as the list says it. */
  between: string
  /** When an arrival was checked: it changes with its lines. */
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
  /** The question for the list, in the service's own words. */
  query: (ouId: number, ouName: string) => ListQuery
  /** The field that the warehouse fills in which the user scans, and its name. */
  warehouse: {
    id: string
    name: string
    isList?: boolean
    /** The user may choose others that the user works for. */
    isFree?: boolean
    /** Without a warehouse the bills of all are listed. */
    isOptional?: boolean
  }
  dates: [from: string, to: string]
  search: { field: string; text: Text }[]
  filters?: Filter<ListQuery>[]
  /** The list shows one business status at a time, the first to begin with. Its field in the rows has a name of its own. */
  statuses: [value: number, text: Text][]
  statusField?: string
  /** Whether some of a bill has been booked already. Its row says only how many it was made for. */
  isPartly?: (row: SourceItem) => boolean
  /** How many of a row's pieces have come in already, by its own form: they are not to be scanned. */
  received?: (row: SourceItem) => number
  /** The field of a row that identifies the bill. */
  idField?: string
  /** The fields that name a part of the list, and how many it gives at once, if not all. */
  pageFields?: [skip: string, take: string]
  pageSize?: number
  /** The service gives its first bills alone, whatever it is asked for. */
  hasOnePage?: true
  /** Bills that others have in hand are not offered. */
  isFree?: (row: SourceItem) => boolean
  /** Between whom its goods go. */
  between: (row: ListedSource) => string
  /** More that a card says of its bill. */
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
  /** The address of its pages, as far as they share it. */
  route: string
  /** The parameter that holds the bill's number. */
  codeName: 'billCode' | 'billNo'
  list: SourceList
  /** The lines of the bill. `spec` and `qty` name the fields that hold colour with size, and the quantity. */
  lines: {
    ask: [method: 'get' | 'post', service: ServicePrefix, url: string]
    of: (id: number) => object
    spec: string
    qty: string[]
  }
  /** Why a piece too many isn't counted. */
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
  /** One user at a time has the bill in hand: the field with the user's name, and what is sent about the user. */
  claim?: { holder: string; as: () => object }
  /**
   * The bill of `pageKey` is closed by it, whatever is missing. It may have pieces already that were counted elsewhere: so many,
   * with these codes.
   */
  closes?: {
    pageKey: string
    received: (id: number) => Promise<number>
    codes: (id: number, barcode: string, timeout: number) => Promise<Set<string>>
  }
  /** The bills are long: lines serve again, counts are stored some at a time, and the end of the work is reported later. */
  isLong?: boolean
  /** The goods leave the warehouse: a piece must be there. */
  goesOut?: boolean
  /** A colleague's pieces are counted once more. */
  isReview?: boolean
}

export interface SubmissionContext {
  t: Translate
  groupId: number
  stockId: number
}

export type SourceItem = Partial<Record<string, unknown>>
export type ScanLine = JobLine & { key: string }
