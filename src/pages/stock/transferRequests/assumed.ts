/** The assumed request for the reasons why the goods of a line are damaged. If it is wrong, they aren't shown. */
export const reasonsQuery = (id: number, { id: dtlId, skuId }: { id: number; skuId: number }) => ({ id, dtlId, skuId })

/*
 * `InvMovereqManagement/Create` is assumed to accept the user's own organisation together with a warehouse of the parent
 * company. Otherwise no shop can request goods from that warehouse, and `partnerStocks` has to name the warehouse's
 * organisation, as `GetStockDetailsById` returns it.
 */
