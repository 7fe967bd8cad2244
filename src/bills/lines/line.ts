/** The fields that kinds of bills count in. A bill has one of its own and may show a second. */
export type QtyKey = 'qty' | 'reqQty' | 'outQty' | 'inQty' | 'firstQty' | 'deliveryQty' | 'cancelQty'

/** The fields in which a line keeps the amount of all its pieces. */
export type AmountKey = 'payamount' | 'amount'

/** The fields in which lines keep their saved unique codes. Each kind of bill has its own, a transfer one for each side. */
export type CodesKey =
  | 'outIqueBasicDto'
  | 'inIqueBasicDto'
  | 'otheOutUniques'
  | 'otherInUniques'
  | 'invDoUniques'
  | 'invRtoInboundUniques'

/** A unique code as a bill keeps it: its id is what a deletion names. */
export interface UniqueRecord {
  id: number
  productUniqueCode: string
}

/** A code that is taken off a bill. It is named by its id, and by itself where the service gives none. */
export type GoneCode = { id: number } | { id?: undefined; skuId: number; productUniqueCode: string }

/** What every list of goods knows of a SKU, wherever it comes from. */
export interface SkuFields {
  skuId: number
  skuCode: string
  barcode: string
  productId: number
  productCode: string
  productName: string
  specValueName?: string
  /** The options that were chosen, such as hot or iced. */
  productProperty?: string
  retailPrice: number
  /** Managed by unique codes, by batches, by expiry dates. */
  uniqueMgt?: boolean
  lotMgt?: boolean
  validityMgt?: boolean
  /** Shelf life in days. */
  validDays?: number
  batchNo?: string
  productionDate?: string
  expirationDate?: string
}

/** What goods cost. Services may give numbers as texts, and a field that is being typed may be empty. */
interface LinePrices {
  /** Before the discount, where that isn't the retail price. */
  price?: number | string
  /** A part of 1. */
  discount?: number | string
  /** After the discount: a kind of bill has one of the two, and an amount of all pieces at that price. */
  payPrice?: number
  retailAmount?: number
  settlementPrice?: number | string
  settlementAmount?: number | string
}

/**
 * A line of a bill: one SKU, or one SKU in one batch. The detail list changes it in place and marks it; the page
 * saves what is marked. The back end's other fields travel with it and go back as they came. Those that only one kind of
 * bill reads stand in a type of that kind, which extends this one.
 */
export interface BillLine
  extends
    SkuFields,
    LinePrices,
    Partial<Record<QtyKey, number | ''>>,
    Partial<Record<AmountKey, number>>,
    Partial<Record<CodesKey, UniqueRecord[]>> {
  /** 0 until it is saved. */
  id: number
  /** New or changed on the device, or to be deleted with the next save. */
  rowStatus?: 'add' | 'upd' | 'del'
  /** The bill's own quantity as it was loaded: what a check against the source bill starts from. */
  originQty?: number
  originAmount?: number
  remark?: string
  /** The barcode, and the size and colour, as some services spell them. */
  barCode?: string
  specName?: string
  spec?: string
  /** The motif that is printed on the goods. */
  screenId?: number
  screenName?: string
  outAmount?: number
  inAmount?: number
  /** The batch in which goods have arrived, where they were sent in another (`batchNo`). */
  inBatchNo?: string
  /** Codes that travel with a line until it is saved. */
  uniqueCodes?: string[]
}

/** Lines by product, in the order in which the products first appear. */
export interface ProductGroup {
  productId: number
  productCode: string
  productName: string
  skuList: BillLine[]
}

/** The changes in one save or one check. `del` holds whole lines: a check needs their quantities, a save their ids. */
export interface LineChanges {
  add?: BillLine[]
  upd?: BillLine[]
  del?: BillLine[]
  uniqueAdd?: UniqueEntry[]
  uniqueDel?: GoneCode[]
  /** The lines come from the scan page. Once they are saved, it must not offer them again. */
  areScans?: boolean
  /** The tags that an RFID reader has brought. Once the bill is saved its page must not bring them again, also those that were cut. */
  tags?: string[]
  /** How goods were entered, for services that take them in different ways. */
  way?: 'scan' | 'grid'
}

/** A unique code that joins a transfer: 1 on the side that took it. */
export interface UniqueEntry {
  moveInoutId: number
  skuId: number
  productUniqueCode: string
  outQty: 0 | 1
  inQty: 0 | 1
}
