/** Calls that aren't agreed on with the planning service yet. The lists are named like their neighbours. */
export const assumedCalls = {
  newProductList: 'NewProductOrder/GetList',
  newProductRetrieval: 'NewProductOrder/Retrieval',
  replenishList: 'ReplenishOrder/GetList',
  /**
   * Makes an allocation request of a buy-out order. Its `stockId` is taken for the warehouse that sends: if it is the one that
   * receives, requests are made the wrong way round.
   */
  buyOutCirculation: 'BuyOutOrder/Circulation',
}
