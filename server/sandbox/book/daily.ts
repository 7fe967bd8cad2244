// Answers 每日业绩.
import { paged, type Request } from '../service'
import type { Sku } from '../world/goods'
import { like } from '../engine/list'
import { areaName, shopsAsked, spanAsked } from './requestedShops'
import { areas, wasOpen, type Branch } from '../world/branches'
import { sumsBy, type Sums } from './sums'
import { perBill, perPiece, piecesOfBill, quotient, yuan } from './ratios'

/** The requested sales. The region has a field of its own beside the provinces. */
function questionOf(request: Request) {
  const { areaParentId, areaParentIds } = request.input
  const theatreIds = [areaParentId, areaParentIds ?? []].flat().map(Number).filter(Boolean)
  return {
    shops: shopsAsked(request).filter(({ theatreId }) => !theatreIds.length || theatreIds.includes(theatreId)),
    ...spanAsked(request.input),
  }
}
const largestFirst = <Key>(sums: Map<Key, Sums>) => [...sums].sort(([, one], [, other]) => other.amount - one.amount)

export const theatres = (request: Request) =>
  largestFirst(sumsBy(request.world, questionOf(request), ({ shop }) => shop.theatreId)).map(
    ([opAreaId, { amount }]) => ({
      opAreaId,
      opAreaName: areaName(opAreaId),
      isOpareaShop: false,
      amount: yuan(amount),
    }),
  )

/** The provinces of a region, or the named province or shop alone. */
export function provinces(request: Request) {
  const question = questionOf(request)
  const figures = (sums: Sums, shops: Branch[]) => ({
    customerCount: new Set(shops.map(({ customerId }) => customerId).filter(Boolean)).size,
    shopCount: shops.length,
    payamount: yuan(sums.amount),
    billCount: sums.bills,
    qty: sums.qty,
    oneOrderPrice: perBill(sums),
    numberofConsumers: sums.bills,
    custPrice: perBill(sums),
    numberPiecesPerCapita: quotient(sums.qty, sums.bills, 2),
    perCapitaUnitPrice: perPiece(sums),
    associateRateRadio: piecesOfBill(sums),
  })
  return largestFirst(sumsBy(request.world, question, ({ shop }) => shop.areaId)).map(([opAreaId, sums], index) => ({
    seq: index + 1,
    areaParentId: areas.find(({ id }) => id === opAreaId)!.parentId,
    opAreaId,
    opAreaName: areaName(opAreaId),
    ...figures(
      sums,
      question.shops.filter((shop) => shop.areaId === opAreaId && wasOpen(shop, question)),
    ),
  }))
}

export function placeOfShop(request: Request) {
  const shop = shopsAsked({ ...request, input: { shopId: request.input.shopid } })[0]
  return shop ? { areaParentName: areaName(shop.theatreId), opAreaName: areaName(shop.areaId) } : null
}

/** The sold goods, by product or by SKU. */
export const goodsSold = (bySize: boolean) => (request: Request) => {
  const { productCode = '', productName = '', barcode = '' } = request.input
  const skus = new Map<number, Sku>()
  const sums = sumsBy(request.world, questionOf(request), (_sale, { sku }) => {
    if (
      !like('productCode')(sku, productCode) ||
      !like('productName')(sku, productName) ||
      !like('barcode')(sku, barcode)
    )
      return undefined
    const key = bySize ? sku.skuId : sku.productId
    skus.set(key, sku)
    return key
  })
  const { items, totalCount } = paged(largestFirst(sums), request.input)
  return {
    totalCount,
    items: items.map(([key, { amount, qty }]) => {
      const sku = skus.get(key)!
      return {
        productCode: sku.productCode,
        productName: sku.productName,
        qty,
        retailAmount: yuan(amount),
        ...(bySize && {
          barcode: sku.barcode,
          dtlSpecvalueNames: [
            { specCode: 'Color', specValue: sku.colorName },
            { specCode: 'Size', specValue: sku.sizeName },
          ],
        }),
      }
    }),
  }
}
