import { refuse } from '../service'
import { goods, type Sku } from './goods'
import type { World } from './index'
import { supplies } from './shopEquipment'

/** Additional goods without names of their own, for benchmarks. */
function manySkus(count: number, like: Sku[]) {
  return Array.from({ length: count }, (_, index): Sku => {
    const digits = `6902${String(index + 1).padStart(8, '0')}`
    const sum = [...digits].reduce((total, digit, at) => total + Number(digit) * (at % 2 ? 3 : 1), 0)
    const skuId = 100_000 + index
    return {
      ...like[index % like.length],
      skuId,
      skuCode: `M${skuId}`,
      barcode: `${digits}${(10 - (sum % 10)) % 10}`,
      barcode1: `QM${skuId}`,
      skuName: `备货商品 ${skuId}`,
      productId: skuId,
      productCode: `M${skuId}`,
      productName: `备货商品 ${skuId}`,
    }
  })
}

function makeCatalogue(world: Pick<World, 'keep'>) {
  const { skus: namedSkus } = goods(world)
  const plain = namedSkus.filter(
    (sku) => sku.status && !sku.uniqueMgt && !sku.lotMgt && !sku.isCombine && !sku.serviceProductEnabled,
  )
  const skus = [
    ...namedSkus,
    ...manySkus(
      world.keep('productCount', () => 0),
      plain,
    ),
  ]
  // Bills also contain the equipment of shops, which is never sold.
  const byId = new Map([...skus, ...supplies].map((sku) => [sku.skuId, sku]))
  /** The codes by which a scan finds a SKU. */
  const codesOf = ({ barcode1, skuCode, barcode }: Sku) =>
    [barcode1, skuCode, barcode].filter(Boolean).map((code) => code.toLowerCase())
  const byCode = new Map(skus.flatMap((sku) => codesOf(sku).map((code) => [code, sku])))
  function forget(sku: Sku) {
    for (const code of codesOf(sku)) if (byCode.get(code) === sku) byCode.delete(code)
  }
  return {
    /** The named goods first, then as many more as `productCount` says. */
    skus,
    sku: (id: unknown) => byId.get(Number(id)) ?? refuse('商品不存在'),
    /** By barcode or SKU code, in any case. */
    withCode: (code: string) => byCode.get(code.toLowerCase()),
    /** Removes SKUs, so that they can't be found any more. Bills that contain them still show them. */
    remove(gone: Sku[]) {
      for (const sku of gone) {
        skus.splice(skus.indexOf(sku), 1)
        forget(sku)
      }
    },
    /** Adds new SKUs, and replaces those with the same id. */
    put(saved: Sku[]) {
      for (const sku of saved) {
        const existingSku = byId.get(sku.skuId)
        if (existingSku) forget(existingSku)
        else {
          skus.push(sku)
          byId.set(sku.skuId, sku)
        }
        const storedSku = existingSku ? Object.assign(existingSku, sku) : sku
        for (const code of codesOf(storedSku)) byCode.set(code, storedSku)
      }
    },
  }
}

/** All goods that can be scanned or sold, saved ones included. */
export const catalogue = (world: Pick<World, 'keep'>) => world.keep('catalogue', () => makeCatalogue(world))
