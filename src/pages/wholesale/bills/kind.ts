import type { Parameters, PriceRight, ServicePrefix, Text } from '@/api'
import type { BillLine, QtyKey } from '@/bills/lines'

export type SaleKey =
  | 'soldOrder'
  | 'soldShipment'
  | 'soldOutStock'
  | 'salesReturnOrder'
  | 'soldReturnInStock'
  | 'saleSoChange'

/** The header's record of where goods go to, and what it calls the one who takes them. */
interface Delivery {
  key: 'consignee' | 'saleDnDelivery' | 'saleRtoDelivery'
  contact: 'consignee' | 'contactPerson'
  phone: 'consigneePhone' | 'phone'
  /** Goods come back: to the address of the warehouse, not to the customer's. */
  isToStock?: true
}

/** What matters for whether a bill's goods must be in stock now. */
interface StockSituation {
  /** Shipped without lying in the warehouse of the order. */
  isDirect: boolean
  /** The chain sells only what is there when it is ordered. */
  isHeldByOrder: boolean
  sourceType: number
}

interface StockCheck {
  /** The number under which the service knows the bill here. */
  billType: number
  /** The stock may be overdrawn at all. */
  mayOverdraw: boolean
  /** Who means it may send the bill all the same. */
  mayBeShort: boolean
  isNeeded: (situation: StockSituation) => boolean
}

/** What tells the six kinds of wholesale bills apart. */
export interface SaleKind {
  /** By which the pages around a bill know its kind. */
  type: number
  /** Names the rights, and the kind towards the back end. */
  pageKey: SaleKey
  /** What the service calls its list, if not so. */
  routeName?: string
  service: ServicePrefix
  /** The service's own name, and where it calls things differently. */
  api: string
  /** `addSources` takes lines of its source over, by their ids alone. */
  calls: { lines: string; bySku?: string; addSources?: string }
  title: Text
  listTitle: Text
  pages: { list: string; detail: string }
  /** Dates by which its list is narrowed, beside those of all bills. */
  listDates: [label: Text, name: string][]

  /** What its header has beside what all have. */
  fields: string[]
  /** What a new bill must say before it is saved. */
  asked: string[]
  needsStock: (parameters: Parameters) => boolean
  delivery?: Delivery
  hasContracts?: true

  /** The fields that name the bill when its lines are asked for, that count its pieces, and that bring its lines to a save. */
  idKey: string
  qtyKey: QtyKey
  lines: string
  /** What the service wants of each line besides. */
  lineToo?: (line: BillLine) => object
  /** Each line says when it is delivered. */
  linesHaveDay?: true
  /** No line costs more than its price, whatever the chain allows elsewhere. */
  limitsDiscount?: true
  /** The field of a line that mustn't be empty, where that isn't its quantity. */
  neededQty?: string
  /** What is said of a line without a quantity. */
  noQty: Text
  /** Who may see what a line comes to. */
  amountRight: PriceRight
  /** Whole digits of an amount that is typed. */
  amountDigits?: number

  /** Where lines keep their saved unique codes, and a save brings new ones. Such a bill moves the stock. */
  codes?: string
  /** Where a piece must be whose unique code is scanned: 2 in a warehouse, 3 with a customer. Anywhere, where no codes are kept. */
  inventoryStatus?: number[]
  /** Only what lies in the bill's own warehouse is scanned. */
  scansOwnStock?: true
  /** How a new bill says that it began with a scan. */
  scannedSource?: number
  /** A batch that the warehouse doesn't know yet may be made. */
  takesNewBatches?: true
  /** The number under which the checks of goods know it. */
  billType: number
  stockCheck?: StockCheck

  /** The kind of bill that it is made of. */
  madeOf?: SaleKey
  /** The fields that name whole bills, or lines of them, when it is made of others. */
  sources?: [bills: string, lines: string]
  /** How many bills it may be made of: several that are alike, or any. Else one. */
  joins?: 'alike' | 'any'
  /** It has nothing but lines of orders: at their prices, no more than they have, and each article once. */
  onlyOrdered?: true
  /** Whose orders it takes is settled by its header. */
  takesOwnOrders?: true
  /** What of a source line is still open, where that kind is made of this one. */
  openKey?: string
  /** Steps of the review that the service doesn't offer. */
  without?: ('retrieval' | 'antiAudit')[]
}
