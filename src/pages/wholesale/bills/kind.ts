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

/** The header's record of where goods go to, and what it calls the one who takes them. */
interface Delivery {
  key: 'consignee' | 'saleDnDelivery' | 'saleRtoDelivery'
  contact: 'consignee' | 'contactPerson'
  phone: 'consigneePhone' | 'phone'
  /** Goods come back: to the address of the warehouse, not to the customer's. */
  isToStock?: true
}

/** The situation that decides whether a bill's goods must be in stock now. */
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
  /** The user may send the bill in spite of a shortage. */
  mayBeShort: boolean
  isNeeded: (situation: StockSituation) => boolean
}

/** The differences between the six kinds of wholesale bills. */
export interface SaleKind {
  /** The number by which the pages around a bill know its kind. */
  type: number
  /** Names the rights, and the kind towards the back end. */
  pageKey: SaleKey
  /** The service's name for the list, if it is another one. */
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

  /** The fields of the header beside those that all have. */
  fields: string[]
  /** The fields that a new bill needs before it is saved. */
  asked: string[]
  needsStock: (parameters: Parameters) => boolean
  delivery?: Delivery
  hasContracts?: true

  /** The fields that name the bill when its lines are asked for, that count its pieces, and that bring its lines to a save. */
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
  /** Whole digits of an amount that is typed. */
  amountDigits?: number

  /** Where lines keep their saved unique codes, and a save brings new ones. Such a bill moves the stock. */
  codes?: CodesKey
  /** Where a piece must be whose unique code is scanned: 2 in a warehouse, 3 with a customer. Anywhere, where no codes are kept. */
  inventoryStatus?: number[]
  /** Only what lies in the bill's own warehouse is scanned. */
  scansOwnStock?: true
  /** How a new bill says that it began with a scan. */
  scannedSource?: number
  /** The field of a source line with the pieces that may go on, if these aren't what is open of it. */
  sourceQty?: string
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
  /** The bill has nothing but lines of orders: at their prices, no more than they have, and each article once. */
  onlyOrdered?: true
  /** The header settles whose orders the bill takes. */
  takesOwnOrders?: true
  /** The pieces of a line that may still go on, where another kind is made of this one. Nothing where the service doesn't say. */
  openOf?: (line: Partial<SaleLine>) => number | null | undefined
  /** Steps of the review that the service doesn't offer. */
  without?: ('retrieval' | 'antiAudit')[]
}
