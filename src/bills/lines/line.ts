/** The fields in which lines keep quantities. Each kind of bill counts in one of them, and may show a second. */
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

/** A code that is taken off a bill. It is identified by its id, or by itself if the service returns none. */
export type GoneCode = { id: number } | { id?: undefined; skuId: number; productUniqueCode: string }

/** The facts about a SKU that every list of goods has, wherever it comes from. */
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
  /** A fraction of 1. */
  discount?: number | string
  /** After the discount: a kind of bill has one of the two, and an amount of all pieces at that price. */
  payPrice?: number
  retailAmount?: number
  settlementPrice?: number | string
  settlementAmount?: number | string
}

/**
 * A line of a bill: one SKU, or one SKU in one batch. The detail list changes it in place and marks it; the page saves
 * the marked lines. Other fields from the back end are kept and sent back unchanged. Fields that only one kind of bill
 * reads are declared in a type of that kind, which extends this one.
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
  /**
   * The tags that an RFID reader has read. Once the bill is saved, the RFID page must not offer them again, not even
   * those that were cut.
   */
  tags?: string[]
  /** How goods were entered, for services that take them in different ways. */
  way?: 'scan' | 'grid'
}

/** A unique code added to a transfer: 1 on the side that took the piece. */
export interface UniqueEntry {
  moveInoutId: number
  skuId: number
  productUniqueCode: string
  outQty: 0 | 1
  inQty: 0 | 1
}
