// Answers 商品排行.
import { paged, type Fields, type Request } from '../service'
import { pictureOf } from '../world/goodsPictures'
import type { Sku } from '../world/goods'
import { areaName, mustExist, shopsAsked, spanAsked } from './requestedShops'
import { shelf } from './shopStock'
import { areas, groupsOf, type Branch } from '../world/branches'
import { sumsBy, type Sums } from './sums'
import { discountOf, perPiece, quotient, yuan } from './ratios'

function questionOf(request: Request) {
  mustExist(request.input.ouIds)
  return { shops: shopsAsked(request), ...spanAsked(request.input, 'dateTimeStart', 'dateTimeEnd') }
}
const largestFirst = <Key>(sums: Map<Key, Sums>) => [...sums].sort(([, one], [, other]) => other.amount - one.amount)

/** The pieces that some shops have left of each product. */
export function stockInShops({ world }: Pick<Request, 'world'>, shops: Branch[]) {
  const qtyByProduct = new Map<number, number>()
  for (const shop of shops)
    for (const { sku, qty } of shelf(world, shop))
      qtyByProduct.set(sku.productId, (qtyByProduct.get(sku.productId) ?? 0) + qty)
  return (productId: number) => qtyByProduct.get(productId) ?? 0
}

const figures = (sums: Sums, invQty: number): Fields => ({
  payamount: yuan(sums.amount),
  actualSettlementAmount: yuan(sums.amount),
  qty: sums.qty,
  invQty,
  inventorySalesRatio: quotient(invQty, sums.qty, 2),
  turnoverRate: quotient(sums.qty, sums.qty + invQty, 2),
  averageUnitPrice: perPiece(sums),
  averageDiscount: quotient(discountOf(sums), 1, 2),
})

/** The best-selling products, with what is left of them. */
export function goodsRanking(request: Request) {
  const question = questionOf(request)
  const stockOf = stockInShops(request, question.shops)
  const skus = new Map<number, Sku>()
  const sums = sumsBy(request.world, question, (_sale, { sku }) => {
    skus.set(sku.productId, sku)
    return sku.productId
  })
  const { items, totalCount } = paged(largestFirst(sums), request.input)
  return {
    totalCount,
    items: items.map(([productId, productSums]) => {
      const { productCode, productName, retailPrice } = skus.get(productId)!
      return {
        productId,
        productCode,
        productName,
        retailPrice,
        picImage: pictureOf(productId),
        ...figures(productSums, stockOf(productId)),
      }
    }),
  }
}

/** The sales of a product by shop or area, largest first. */
function salesByPlace<Key>(
  request: Request,
  keyOf: (shop: Branch) => Key,
  placeFields: (key: Key, shops: Branch[]) => Fields,
) {
  const question = questionOf(request)
  const productId = Number(request.input.productId)
  let goods: Sku | undefined
  const sums = sumsBy(request.world, question, ({ shop }, { sku }) => {
    if (sku.productId !== productId) return undefined
    goods = sku
    return keyOf(shop)
  })
  const shopsByKey = new Map(groupsOf(question.shops, keyOf))
  const { items, totalCount } = paged(largestFirst(sums), request.input)
  return {
    totalCount,
    items: items.map(([key, placeSums]) => {
      const shops = shopsByKey.get(key)!
      return {
        ...placeFields(key, shops),
        productId,
        productCode: goods!.productCode,
        productName: goods!.productName,
        ...figures(placeSums, stockInShops(request, shops)(productId)),
      }
    }),
  }
}

/** Sales of a product by region, or by the provinces of one. */
export function areasOfGoods(request: Request) {
  const parent = Number(request.input.opAreaId) || 0
  return salesByPlace(
    request,
    ({ theatreId, areaId }) => (parent ? areaId : theatreId),
    (opAreaId) => ({
      opAreaId,
      opAreaName: areaName(opAreaId),
      last: !areas.some(({ parentId }) => parentId === opAreaId),
    }),
  )
}
export const shopsOfGoods = (request: Request) =>
  salesByPlace(
    request,
    ({ id }) => id,
    (shopId, [{ shopName }]) => ({ shopId, shopName }),
  )
