/** Goods that the next shift takes over. */
export interface Succession {
  productId: number
  productName: string
  productCode: string
  productQty: number
  subDto: { skuId: number; specValueName: string; skuQty: number }[] | null
}

/** The stock lines of a handover, numbered within each product. */
export const stockLines = (products: Succession[], groupId: number) =>
  products.flatMap(({ productId, subDto }) =>
    (subDto ?? []).map(({ skuId, skuQty }, seq) => ({
      seq,
      id: 0,
      groupId,
      productId,
      skuId,
      bookInventoryQty: skuQty,
    })),
  )

export interface Asked {
  reply: Blob
  groupId: number
}
/** The lines as JSON, or why there are none. */
export type Written = { lines: Blob } | { fault: string }

/** Converts the back end's answer to lines, from file to file: a shop has tens of thousands. */
export async function writeLines({ reply, groupId }: Asked): Promise<Written> {
  try {
    const { success, result, error } = JSON.parse(await reply.text()) as {
      success?: boolean
      result?: { items: Succession[] | null } | null
      error?: { message?: string } | null
    }
    if (success === false || !result) return { fault: error?.message ?? '' }
    return { lines: new Blob([JSON.stringify(stockLines(result.items ?? [], groupId))]) }
  } catch {
    return { fault: '' }
  }
}
