import { receivedStates, resolveCode } from '../engine/codes'
import { stock } from '../engine/stock'
import { Refusal, type Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import type { Sku } from '../world/goods'
import { hasGifts } from './gifts'
import { pictureOf } from '../world/goodsPictures'
import { partsOfSet } from './partsOfSet'
import { taxOf } from './taxKinds'

/** A price plan of the season: one product is cheaper until the plan ends. */
const plan = { npBillNo: 'JG202612010001', productId: 1005, npPrice: 199 }

/** The new overcoat goes on sale next week; everything else is on sale already. */
export const saleDateOf = (productId: number) =>
  productId === 1011 ? new Date(Date.now() + 7 * 86_400_000).toISOString() : '2026-01-01T00:00:00.000Z'

/** A SKU as the till's price service answers it. */
export function tillGoods(sku: Sku, { productUniqueCode = '', batchNo = '' } = {}) {
  const planned = sku.productId === plan.productId
  return {
    productId: sku.productId,
    productCode: sku.productCode,
    productName: sku.productName,
    skuId: sku.skuId,
    skuCode: sku.skuCode,
    skuName: sku.skuName,
    skuSpecValue: sku.specName,
    specValueName: sku.specName,
    barcode: sku.barcode,
    barCode: sku.barcode,
    barcode1: sku.barcode1,
    brandId: sku.brandId,
    brandCode: '',
    brandName: sku.brandName,
    categoryId: sku.categoryId,
    categoryName: sku.categoryName,
    categoryFullpathName: sku.categoryName,
    taxTypeId: taxOf(sku).id,
    productUrl: pictureOf(sku.productId),
    productAttachments: [],
    unitName: sku.unitName,
    retailPrice: sku.retailPrice,
    memberPrice: 0,
    discount: 1,
    exchangeIntegral: 0,
    saleDate: saleDateOf(sku.productId),
    npBillNo: planned ? plan.npBillNo : '',
    npPrice: planned ? plan.npPrice : sku.retailPrice,
    npVipRule: 0,
    npVipDiscount: 1,
    npIsDiscountByZKQ: false,
    uniqueMgt: sku.uniqueMgt,
    lotMgt: sku.lotMgt,
    isServiceCategory: sku.serviceProductEnabled,
    isGifProduct: hasGifts(sku.productId),
    isSoldout: false,
    packageId: 0,
    productUniqueCode,
    batchNo,
    qty: 1,
    remark: '',
  }
}

/** The goods of a scanned code. Nothing for unknown codes; goods that are no longer sold are refused. */
export function goodsOfCode(world: World, input: Fields) {
  try {
    const found = resolveCode(world, {
      skuCode: input.barCode,
      inventoryStatus: input.inventoryStatus ?? receivedStates,
      stockId: input.stockId,
    })
    return tillGoods(catalogue(world).sku(found.skuId), found)
  } catch (error) {
    if (error instanceof Refusal && error.message.includes('不存在')) return null
    throw error
  }
}

/** Pieces of a SKU in a warehouse; for a set as many as its parts allow. */
function piecesIn(world: World, stockId: number, skuId: number) {
  const parts = partsOfSet(world, catalogue(world).sku(skuId))
  return Math.min(...(parts.length ? parts : [{ skuId }]).map((part) => stock(world).qty(stockId, part.skuId)))
}

/** The pieces of a SKU in a warehouse, in the form of the stock calls. */
export const stockRow = (world: World, { skuId, stockId, ouId }: Fields) => ({
  skuId: Number(skuId),
  soureSkuId: 0,
  ouId: Number(ouId),
  stockId: Number(stockId),
  invQty: piecesIn(world, Number(stockId), Number(skuId)),
  isVirtualGoods: false,
  batchNo: '',
})
