/** How the reasons for the damaged goods of a line are assumed to be asked for. Otherwise they don't show. */
export const reasonsFor = (id: number, { id: dtlId, skuId }: { id: number; skuId: number }) => ({ id, dtlId, skuId })
