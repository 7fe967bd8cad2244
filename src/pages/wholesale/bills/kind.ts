import type { Parameters, PriceRight, ServicePrefix, Text } from '@/api'
import type { CodesKey, QtyKey } from '@/bills/lines'
import type { SaleLine } from './saleLine'

export type SaleKey =
  | 'soldOrder'
  | 'soldShipment'
  | 'soldOutStock'
  | 'salesReturnOrder'
  | 'soldReturnInStock'
  | 'saleSoChange'

/** The header's delivery record, and its names for the recipient's fields. */
interface Delivery {
  key: 'consignee' | 'saleDnDelivery' | 'saleRtoDelivery'
  contact: 'consignee' | 'contactPerson'
  phone: 'consigneePhone' | 'phone'
  /** Goods come back: to the address of the warehouse, not to the customer's. */
  isToStock?: true
}

/** The situation that decides whether a bill's goods must be in stock now. */
interface StockSituation {
  /** Shipped without ever lying in the warehouse of the order. */
  isDirect: boolean
  /** The chain only sells what is in stock at the time of the order. */
  isHeldByOrder: boolean
  sourceType: number
}

interface StockCheck {
  /** The number of the bill's type in this check. */
  billType: number
  /** The stock may be overdrawn at all. */
  mayOverdraw: boolean
  /** The user may send the bill in spite of a shortage. */
  mayBeShort: boolean
  isNeeded: (situation: StockSituation) => boolean
}

/** The differences between the six kinds of wholesale bills. */
export interface SaleKind {
  /** The number by which the pages around a bill know its kind. */
  type: number
  /** Identifies the kind in rights and in requests. */
  pageKey: SaleKey
  /** The service's name for the list, if it isn't the `pageKey`. */
  routeName?: string
  service: ServicePrefix
  /** The beginning of this kind's paths, such as "SaleSo", and the calls whose names differ. */
  api: string
  /** `addSources` adds lines of the bill's source by their ids alone. */
  calls: { lines: string; bySku?: string; addSources?: string }
  title: Text
  listTitle: Text
  pages: { list: string; detail: string }
  /** Dates by which its list is narrowed, beside those of all bills. */
  listDates: [label: Text, name: string][]

  /** The fields of the header beside those that all have. */
  fields: string[]
  /** The fields that a new bill needs before it is saved. */
  newBillFields: string[]
  needsStock: (parameters: Parameters) => boolean
  delivery?: Delivery
  hasContracts?: true

  /** The fields for the bill's id in a request for its lines, for its number of pieces, and for its lines in a save. */
  idKey: string
  qtyKey: QtyKey
  lines: string
  /** Further fields of each line that the service wants. */
  lineToo?: (line: SaleLine) => object
  /** Each line says when it is delivered. */
  linesHaveDay?: true
  /** No line costs more than its price, whatever the chain allows elsewhere. */
  limitsDiscount?: true
  /** The field of a line that mustn't be empty, where that isn't its quantity. */
  neededQty?: QtyKey
  /** The message for a line without a quantity. */
  noQty: Text
  /** The right to see the amount of a line. */
  amountRight: PriceRight
  /** The number of digits before the decimal point in a typed amount. */
  amountDigits?: number

  /** The field for unique codes: saved ones in lines, and new ones in a save. A bill that has it moves stock. */
  codes?: CodesKey
  /**
   * Where a piece must be when its unique code is scanned: 2 in a warehouse, 3 with a customer. It may be anywhere if
   * the bill keeps no codes.
   */
  inventoryStatus?: number[]
  /** Only what lies in the bill's own warehouse is scanned. */
  scansOwnStock?: true
  /** The `operationSource` of a new bill that began with a scan. */
  scannedSource?: number
  /** The field of a source line with the quantity that can be carried over, if that isn't its open quantity. */
  sourceQty?: string
  /** A batch that the warehouse doesn't know yet may be made. */
  takesNewBatches?: true
  /** The number of the bill's type in checks of goods. */
  billType: number
  stockCheck?: StockCheck

  /** The kind from which this kind is made. */
  madeOf?: SaleKey
  /** The request fields that name the source bills, or single lines of them. */
  sources?: [bills: string, lines: string]
  /** Whether it can be made from several bills: only similar ones, or any. Without this field, from one. */
  joins?: 'alike' | 'any'
  /** The bill contains only lines of orders, at their prices, with no more than ordered, and each article once. */
  onlyOrdered?: true
  /** The header determines whose orders the bill takes. */
  takesOwnOrders?: true
  /** The pieces of a line that another kind of bill can still take. Nothing if the service doesn't say. */
  openOf?: (line: Partial<SaleLine>) => number | null | undefined
  /** Steps of the review that the service doesn't offer. */
  without?: ('retrieval' | 'antiAudit')[]
}
