/** The fields that kinds of bills count in. A bill has one of its own and may show a second. */
export type QtyKey = 'qty' | 'reqQty' | 'outQty' | 'inQty' | 'firstQty' | 'deliveryQty' | 'cancelQty'

/** The fields in which a line keeps the amount of all its pieces. */
export type AmountKey = 'payamount' | 'amount'

/** A unique code as a bill keeps it: its id is what a deletion names. */
export interface UniqueRecord {
  id: number
  productUniqueCode: string
}

/** What every list of goods knows of a SKU, wherever it comes from. */
export interface SkuFields {
  skuId: number
  skuCode: string
  barcode: string
  productId: number
  productCode: string
  productName: string
  specValueName?: string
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

/**
 * A line of a bill: one SKU, or one SKU in one batch. The detail list changes it in place and marks it; the page
 * saves what is marked. The back end's other fields travel with it and go back as they came.
 */
export interface BillLine extends SkuFields, Partial<Record<QtyKey, number | ''>> {
  /** 0 until it is saved. */
  id: number
  /** New or changed on the device, or to be deleted with the next save. */
  rowStatus?: 'add' | 'upd' | 'del'
  /** The bill's own quantity as it was loaded: what a check against the source bill starts from. */
  originQty?: number
  originAmount?: number
  remark?: string
  outAmount?: number
  inAmount?: number
  /** The batch in which goods have arrived, where they were sent in another (`batchNo`). */
  inBatchNo?: string
  /** The saved codes of the sending side. */
  outIqueBasicDto?: UniqueRecord[]
  /** Codes that travel with a line until it is saved. */
  uniqueCodes?: string[]
  [field: string]: unknown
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
  uniqueDel?: { id: number }[]
  /** The lines come from the scan page. Once they are saved, it must not offer them again. */
  areScans?: boolean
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
