/** Who owns a record. Any of its owners may see it; without one it belongs to the head office. */
export interface Owned {
  /** One, or several. */
  shopId?: unknown
  stockId?: unknown
  customerId?: unknown
  supplierId?: unknown
  /** Who has written it, where it belongs to its writer. */
  writerId?: unknown
  /** It belongs to all who work for the chain, in its office or its shops. */
  isChains?: boolean
  /** Among the chain's people only those who work in one of these. */
  soldBy?: Pick<Owned, 'shopId' | 'stockId'>
  /** It belongs to a house with machines. */
  isHouses?: boolean
}
