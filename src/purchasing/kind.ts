import type { Parameters, ServicePrefix, Text } from '@/api'
import type { BillHeader } from '@/bills/bill'
import type { BillLine, LineChanges } from '@/bills/lines'
import type { ReviewEvent, Status } from '@/bills/review'
import type { StoredFile } from '@/files'
import type { RfidConfig } from '@/scan'
import type { CheckName } from './checks'
import type { RowName } from './headerRows'
import type { ListFilter } from './listFilters'

/** The kinds of purchase bills: order, arrival and stock-in; return to the supplier, and the stock-out for it. */
export type PurchaseKey =
  | 'purchaseOrder'
  | 'purchaseDelivery'
  | 'purchaseStockIn'
  | 'purchaseReturn'
  | 'purchaseStockOut'

/** A line as it is saved: its other fields go back as they came. */
export type PurchaseRow = Pick<BillLine, 'id' | 'skuId' | 'qty'>

/** The fields with the id of the source line from which a line was made. */
export type SourceLineKey = 'arrivalOrderDtlId' | 'returnOrderDtlId'

/** The fields that are picked or typed on its pages: mostly the number of a choice, and its name. */
type ChosenField =
  | 'stockOuName'
  | 'deptId'
  | 'deptName'
  | 'purchaser'
  | 'picker'
  | 'purchaseTypeId'
  | 'returnTypeId'
  | 'returnTypeName'
  | 'priceModeId'
  | 'priceModeName'
  | 'amountComputationModeId'
  | 'amountComputationModeName'
  | 'taxComputationModeId'
  | 'paymentTermId'
  | 'paymentTermName'
  | 'settlementModeId'
  | 'settlementModeName'
  | 'exrateModeId'
  | 'transportMethodId'
  | 'transportMethodName'
  | 'logisticsId'
  | 'logisticsName'
  | 'contactPerson'
  | 'phone'
  | 'adAreaLevel1'
  | 'adAreaLevel2'
  | 'adAreaLevel3'
  | 'completeAddress'

/** The days of an order, an arrival and a return. */
type DayField = 'deliveryDate' | 'arrivalDate' | 'outDate'

/** Where an order and a return keep their pictures. */
type PicturesField = 'scmPoAttachments' | 'scmReturnOrderAttachments'

export interface PurchaseHeader
  extends
    BillHeader,
    Partial<Record<ChosenField, unknown>>,
    Partial<Record<DayField, string | Date>>,
    Partial<Record<PicturesField, StoredFile[] | null>> {
  status: Status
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
  isConsignment?: boolean
  currencyId: number | ''
  currencyName: string
  exrateValue: number | ''
  /** The bill that it was made from. */
  sourceBillNo?: string
  /** 4: another system has made it, with all of its goods. Only an arrival takes more. */
  extSbillType?: number
}

/** The rows that keep lines from being saved or a bill from being sent. */
export type Excess = Record<string, unknown>[]

/** The service's reasons for refusing a save. The user may go on in spite of a shortage of stock. */
export interface Refusal {
  text?: string
  rows?: Excess
  isStock?: boolean
}

/** Other bills that belong to this one. */
export interface JointQuery {
  text: Text
  method: string
  /** The kind of these bills, and the message when there are none. */
  pageKey: PurchaseKey
  noneText: Text
  /** If there are several, their list also gets this bill's number. */
  namesSource?: boolean
}

/** A question that the back end's answer to a step of the review raises. */
export interface Doubt {
  /** The field of the answer that holds the rows. */
  field: string
  kind: 'price' | 'zero' | 'quantity' | 'stock'
  /** The flag with which the same step is sent again; without it the user can only correct the bill. */
  flag?: string
}

/** What tells one kind of purchase bill from another. */
export interface PurchaseKind {
  pageKey: PurchaseKey
  service: ServicePrefix
  /** The service's name, and the calls for which it is spelt in another way. */
  manager: string
  spelling?: { manager: string; calls: string[] }
  parameters: Parameters
  /** The fields of a new bill that the others don't have. */
  newHeader?: () => Partial<PurchaseHeader>

  list: {
    filters: ListFilter[]
    /** The query fields for the period of the list. */
    days: [from: string, to: string]
    /** Whether tabs tell if something was made from a bill. */
    hasProgress?: boolean
    /** Whether these bills have an arrival date beside the bill date. */
    hasArrivalDate?: boolean
    /** Whether the list's status filter also offers void and terminated bills. */
    hasAllStatuses?: boolean
    /** Says how much of a bill in effect has come into stock. */
    showsReceived?: boolean
    /** Where one company works for itself, there is no other organisation or supplier to look for. */
    mayLackSides?: boolean
    /** Further conditions for the list. */
    conditions?: Record<string, unknown>
  }

  lines: {
    /** The parameters with the bill's id: in the request for its lines, and in that for its grid. */
    idKey: string
    gridKey: string
    pageSize: number
    /** The field with the bill's total quantity. */
    sum: 'sum' | 'qty'
    /** Pages are counted in lines, not in products. */
    countsLines?: boolean
    save: (
      id: number,
      rows: PurchaseRow[],
      more: { way: LineChanges['way']; day: string; isUserMakeSure: boolean },
    ) => Promise<Refusal | void>
    totals: (id: number, rows: object[]) => object
    /** Discounts and settlement prices follow a typed quantity before it is saved. */
    hasPreview?: boolean
    /**
     * The quantity that the bill's source still allows for each line: the calls, the field that names the source line, and
     * the quantity's name.
     */
    openQtyRules?: { method: string; perSku: string; dtlId: SourceLineKey; text: Text }
  }

  save: {
    /** Nothing where bills of this kind are only made from others. */
    create?: string
    update: string
    /** Fields that are sent with every save, not only the first one. */
    always?: object
    /** The field for deleted lines, and the fields that are sent empty. */
    remove: string
    emptyFields: string[]
    /** Choices that are sent as 0 when nothing is chosen. */
    zeros: (keyof PurchaseHeader)[]
    idOf: (answer: unknown) => number
    checks: CheckName[]
    /** Finds a refusal in an answer that looks like a success. */
    refusal?: (answer: unknown) => Refusal | undefined
    /** A date that is sent as the first moment of its day. */
    day?: DayField
  }

  /** `address`: whose address goods are sent to, where a bill has one. */
  header: {
    rows: RowName[]
    newRows: RowName[]
    checks: CheckName[]
    address?: 'stock' | 'supplier'
    /** Choosing another organisation also sets the one that keeps its books. Other kinds of bills keep theirs. */
    takesFinanceOu?: boolean
    /** The settlement came with the order, and stays with another supplier or bill type too. */
    keepsSettlement?: boolean
  }

  review: {
    /** `asksToSend`: asks before the bill is sent. `audit`: the address of the audit, with any parameters. */
    asksToSend: boolean
    asksForRight: boolean
    /** Tells the user that it was sent or audited. */
    saysDone?: boolean
    audit: string
    hides?: ReviewEvent[]
    /** The questions that an answer may raise, in their order. `asksAnyway`: even if the step is done. */
    doubts: Doubt[]
    asksAnyway?: boolean
    flags: Partial<Record<ReviewEvent, string[]>>
  }

  joint: JointQuery[]
  /** The field of its pictures. */
  pictures?: PicturesField
  /** The kind of bill that it becomes in one step. */
  circulates?: PurchaseKey
  /** The bills from which this one can be made. */
  source?: SourceRules
  /** The goods were ordered from one supplier: another one needs another bill. */
  keepsSupplier?: boolean
  /** Goods may be entered without a source. */
  takesGoods: boolean
  scan: 'plain' | 'ordered' | 'counted'
  /** The goods go back to the supplier. */
  isReturn?: boolean
  /** The goods leave the warehouse: single pieces must be there. */
  goesOut?: boolean
  /** The states of single pieces that may be scanned, where not all are. */
  inventoryStatus?: number[]
  batches?: { billType: number; isAdd: boolean }
  codes?: { idKey: string }
  rfidType?: RfidConfig['billType']
}

export interface SourceRules {
  pageKey: PurchaseKey
  query: string
  pageSize: number
  days: [from: string, to: string]
  filters: SourceFilter[]
  required: SourceFilter[]
  /** The supplier's present terms that filter the sources: once a supplier is chosen, and for a supplier's own user. */
  follows: Record<'chosen' | 'own', SupplierTerm[]>
  /** The fields of the bill that filter the sources when lines are added to it. */
  settles: (keyof PurchaseHeader)[]
  /** Lists only sources for the own organisation's stock, or for that of the chosen purchasing organisation. */
  stockOu?: 'own' | 'chosen'
  /** Further conditions for the sources. */
  conditions?: Record<string, unknown>
  /** When lines are added to a bill, the search begins with the bill's own source. */
  namesSource?: boolean
  /** The sources are listed before an organisation or a supplier is chosen. */
  asksAtOnce?: boolean
  /** A bill can be made of several sources. */
  takesSeveral?: boolean
  create: (ids: number[]) => Promise<number>
  add: (header: PurchaseHeader, ids: number[]) => Promise<unknown>
}
/** `ownPrices`: the supplier's tax mode as it is, whatever the price mode makes of it on a bill. */
export type SupplierTerm = 'billType' | 'prices' | 'ownPrices' | 'currency'
export type SourceFilter =
  | 'ou'
  | 'supplier'
  | 'stock'
  | 'priceMode'
  | 'currency'
  | 'computation'
  | 'purchaseType'
  | 'billType'
