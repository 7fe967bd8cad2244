/** Calls of the planning service whose names are assumed: they follow their neighbours. */
export const assumedCalls = {
  newProductList: 'NewProductOrder/GetList',
  newProductRetrieval: 'NewProductOrder/Retrieval',
  replenishList: 'ReplenishOrder/GetList',
}
