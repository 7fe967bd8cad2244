/** Who owns a record. Any of its owners may see it; a record without owners belongs to the head office. */
export interface Owned {
  /** One shop, or several. */
  shopId?: unknown
  stockId?: unknown
  customerId?: unknown
  supplierId?: unknown
  /** The user who has written the record, if it belongs to its writer. */
  writerId?: unknown
  /** The record belongs to all who work for the chain, in its office or its shops. */
  isChains?: boolean
  /** Among the chain's people, only those who work in these shops or warehouses see the record. */
  soldBy?: Pick<Owned, 'shopId' | 'stockId'>
  /** The record belongs to a house with machines. */
  isHouses?: boolean
}
