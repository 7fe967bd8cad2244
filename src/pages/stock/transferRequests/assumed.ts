/** How the reasons for the damaged goods of a line are assumed to be asked for. Otherwise they don't show. */
export const reasonsFor = (id: number, { id: dtlId, skuId }: { id: number; skuId: number }) => ({ id, dtlId, skuId })

/*
 * `InvMovereqManagement/Create` is assumed to take the user's own organisation beside a warehouse of the company above. Otherwise no shop
 * can ask that warehouse for goods, and `partnerStocks` has to name the warehouse's organisation, as `GetStockDetailsById` knows it.
 */
