/** Calls that aren't agreed on with the planning service yet. The lists are named like their neighbours. */
export const assumedCalls = {
  newProductList: 'NewProductOrder/GetList',
  newProductRetrieval: 'NewProductOrder/Retrieval',
  replenishList: 'ReplenishOrder/GetList',
  /**
   * Makes an allocation request from a buy-out order. Its `stockId` is assumed to be the sending warehouse: if it is the
   * receiving one, requests are made the wrong way round.
   */
  buyOutCirculation: 'BuyOutOrder/Circulation',
}
