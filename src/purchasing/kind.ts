import type { Parameters, ServicePrefix } from '@/api'
import type { BillHeader, BillLine, LineChanges, ReviewEvent, Status, Text } from '@/bills'
import type { RfidConfig } from '@/scan'
import type { CheckName } from './checks'
import type { RowName } from './headerRows'
import type { ListFilter } from './purchaseList'

/** Orders, what arrives of them and comes into stock; what goes back to the supplier, and leaves the stock. */
export type PurchaseKey = 'purchaseOrder' | 'purchaseDelivery' | 'purchaseStockIn' | 'purchaseReturn' | 'purchaseStockOut'

export interface PurchaseHeader extends BillHeader {
  status: Status
  createrId?: number
  purchaseOuId: number
  purchaseOuName?: string
  stockOuId: number
  financeOuId: number
  supplierId: number | ''
  supplierName: string
  stockId: number | ''
  stockName: string
  /** 1 bought, 2 sold for the supplier. */
  billType?: number
  billTypeName?: string
  currencyId: number | ''
  currencyName: string
  exrateValue: number | ''
  /** The bill that it was made from. */
  sourceBillNo?: string
  /** 4: another system has made it, and its goods stay as they are. */
  extSbillType?: number
}

/** What keeps lines from being saved or a bill from being sent, line by line. */
export type Excess = Record<string, unknown>[]

/** What the service says of a line save that it refuses. */
export interface LineRefusal {
  text?: string
  rows?: Excess
}

/** Other bills that belong to this one. */
export interface JointQuery {
  text: Text
  method: string
  /** What they are, and what is said when there are none. */
  of: PurchaseKey
  none: Text
  /** The list of several also gets this bill's number. */
  namesSource?: boolean
}

/** Another step of the review that the back end's answer asks for. */
export interface Doubt {
  /** The field of the answer that holds the rows. */
  field: string
  kind: 'price' | 'zero' | 'quantity'
  /** The flag with which the same step is sent again; without it the user can only correct the bill. */
  flag?: string
}

/** What tells one kind of purchase bill from another. */
export interface PurchaseKind {
  pageKey: PurchaseKey
  title: Text
  service: ServicePrefix
  /** The service's name, and the calls for which it is spelt in another way. */
  manager: string
  spelling?: { manager: string; calls: string[] }
  parameters: Parameters
  /** The fields of a new bill that the others don't have. */
  newHeader?: () => Partial<PurchaseHeader>

  list: {
    filters: ListFilter[]
    /** The days that it begins with. */
    days: [from: string, to: string]
    /** Whether something has been made of a bill. */
    hasProgress?: boolean
  }

  lines: {
    /** Names the bill in the question for its lines, and in that for its grid. */
    idKey: string
    gridKey: string
    pageSize: number
    /** The field of the bill's pieces. */
    sum: 'sum' | 'qty'
    /** Their place is counted in lines, not in products. */
    countsLines?: boolean
    save: (id: number, rows: BillLine[], way: LineChanges['way'], day: string) => Promise<LineRefusal | void>
    totals: (id: number, rows: object[]) => object
    /** What its source still allows of each line: the call, and the field that names the source line. */
    open?: { method: string; perSku: string; dtlId: string }
  }

  save: {
    /** Nothing where bills of this kind are only made from others. */
    create?: string
    update: string
    /** The field that names deleted lines, and those that go out empty. */
    remove: string
    empty: string[]
    /** Choices that go out as 0 when nothing is chosen. */
    zeros: string[]
    idOf: (answer: unknown) => number
    checks: CheckName[]
    /** A field that goes out as the first moment of its day. */
    day?: string
  }

  header: { rows: RowName[]; newRows: RowName[]; checks: CheckName[] }

  review: {
    /** Asked before it is sent, and with the address of the audit where that has an addition. */
    asksToSend: boolean
    asksForRight: boolean
    audit: string
    hides?: ReviewEvent[]
    /** In the order in which they are looked at. */
    doubts: Doubt[]
    flags: string[]
  }

  joint: JointQuery[]
  /** Has pictures. */
  hasPictures?: boolean
  /** Becomes another bill in one step. */
  circulates?: PurchaseKey
  /** What it can be made from. */
  source?: SourceRules
  /** Goods may be entered without a source. */
  takesGoods: boolean
  scan: 'plain' | 'ordered' | 'counted'
  batches?: { billType: number; isAdd: boolean }
  codes?: { idKey: string }
  rfidType?: RfidConfig['billType']
}

export interface SourceRules {
  of: PurchaseKey
  query: string
  pageSize: number
  days: [from: string, to: string]
  filters: SourceFilter[]
  required: SourceFilter[]
  /** One bill can be made of several. */
  takesSeveral?: boolean
  create: (ids: number[]) => Promise<number>
  add: (header: PurchaseHeader, ids: number[]) => Promise<unknown>
}
export type SourceFilter = 'ou' | 'supplier' | 'stock' | 'priceMode' | 'currency' | 'computation' | 'purchaseType' | 'billType'
