/** Pieces of one SKU and batch that come into a warehouse or, below zero, leave it. */
export interface Move {
  stockId: number
  skuId: number
  batchNo: string
  qty: number
  /** The unique codes among them. */
  codes: string[]
}

/** The bill that has moved goods. */
export interface MovedBy {
  billCode: string
  /** The key of its page; a till's sales and returns are "till". */
  kind: string
  /** From whom the goods came, or to whom they went. */
  partner?: string
  manualCode?: string
}
export interface Moved extends Move {
  time: number
  by: MovedBy
}
