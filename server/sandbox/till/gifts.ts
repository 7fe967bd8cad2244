import { fitting, like } from '../engine/list'
import type { Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'

/** Gifts by product: trousers come with socks or a bag, a down waistcoat with its lotion. */
const gifts: Record<number, [productId: number, qty: number][]> = {
  1002: [
    [1022, 1],
    [1020, 1],
  ],
  1005: [
    [1022, 1],
    [1021, 1],
  ],
  1003: [[1024, 1]],
  1011: [[1023, 1]],
}

export const hasGifts = (productId: number) => productId in gifts

/** The possible gifts of a SKU, and how many for each piece. */
export function giftsOf(world: World, { skuIds, productNames }: Fields) {
  const { sku, skus } = catalogue(world)
  const rows = [skuIds]
    .flat()
    .flatMap((skuId) => gifts[sku(skuId).productId] ?? [])
    .flatMap(([productId, qty]) => {
      const gift = skus.find((other) => other.productId === productId)!
      const { skuId, skuName, productName, barcode, lotMgt, uniqueMgt } = gift
      return [{ skuId, productId, skuName, productName, barcode, batchNo: '', qty, lotMgt, uniqueMgt }]
    })
  return fitting(rows, { name: productNames?.[0] }, { name: like('skuName') })
}
