import type { Translate } from '@/api'
import { add, subtract } from '@/common/posArithmetic'
import { sale } from '../sale/state'
import { changeCart } from '../cart/cart'
import { freeOf } from '../cart/totals'
import { batchesOf } from '../stock/batches'
import { cart, isDelivery, type CartLine } from '../sale/sale'
import { availableOf, Inventory_GetGeneralInventory } from '../stock/stockQuestions'
import { cloudQty, cloudStock } from './cloudStock'

/** Where a line comes from. */
export const comesFrom = { cloud: 1, here: 2 } as const
type From = (typeof comesFrom)[keyof typeof comesFrom]

/**
 * What changes on a line once its goods come from elsewhere: it loses its batch and the code of its display piece,
 * which belong to this shop.
 */
export const fromOthers = { deliveryTypeId: comesFrom.cloud, batchNo: '', batchNoQty: 0, sdPosOrderUniqueDto: [] }

/** Goods of the cart that must get to the customer. Each part of a package may come from a different place. */
export interface DeliveryLine {
  line: CartLine
  /** The place of these goods in the package. */
  part?: number
  goods: CartLine
  deliveryTypeId: From
}

export const deliveryLines = (lines = cart()): DeliveryLine[] =>
  lines
    .flatMap(
      (line) =>
        line.packageProductCollectionList?.map((goods, part) => ({ line, part, goods })) ?? [{ line, goods: line }],
    )
    .filter(({ goods }) => !goods.isServiceCategory)
    .map((one) => ({ ...one, deliveryTypeId: one.goods.deliveryTypeId as From }))

function change({ line: { lineId }, part }: DeliveryLine, fields: Partial<CartLine>) {
  const changed = (line: CartLine): CartLine =>
    part === undefined
      ? { ...line, ...fields }
      : {
          ...line,
          packageProductCollectionList: line.packageProductCollectionList!.map((goods, at) =>
            at === part ? { ...goods, ...fields } : goods,
          ),
        }
  changeCart((lines) => lines.map((line) => (line.lineId === lineId ? changed(line) : line)))
}

/** A customer who collects the goods at another shop gets all of them there. */
export const supplyFromOthers = () => deliveryLines().forEach((line) => change(line, fromOthers))

/**
 * Changes where a line's goods come from. From this shop, goods with batches need one with free pieces. Returns why it
 * can't, or nothing.
 */
export async function changeDelivery(
  line: DeliveryLine,
  deliveryTypeId: From,
  t: Translate,
): Promise<string | undefined> {
  if (deliveryTypeId === line.deliveryTypeId) return undefined
  if (deliveryTypeId === comesFrom.cloud) return void change(line, fromOthers)
  if (!line.goods.lotMgt) return void change(line, { deliveryTypeId })
  const batches = (await batchesOf(line.goods)) ?? []
  if (!batches.length) return t('NoBatchFound', '沒查到批次信息或批次库存不足')
  const free = batches.find((batch) => freeOf(batch) >= line.goods.qty)
  if (!free) return t('InsufficientBatchInventory', '批次可用库存不足')
  return void change(line, { deliveryTypeId, batchNo: free.batchNo, batchNoQty: free.availableQty })
}

/** Pieces of a SKU, in this shop and in the others. */
export interface Stocks {
  soreInventory: number
  cloudWarehouseInventory: number
}

export async function stocksOf(lines: DeliveryLine[]): Promise<Map<number, Stocks>> {
  const goods = [...new Map(lines.map((line) => [line.goods.skuId, line.goods])).values()]
  const ids = goods.map(({ skuId }) => skuId)
  const [here, cloud] = await Promise.all([Inventory_GetGeneralInventory(ids), cloudStock(goods)])
  return new Map(
    ids.map((skuId) => [
      skuId,
      { soreInventory: availableOf(here, skuId), cloudWarehouseInventory: cloudQty(cloud, skuId) ?? 0 },
    ]),
  )
}

/** Lets other shops deliver what this one lacks: a line may have grown since its goods came in. */
export function coverShortages(stocks: Map<number, Stocks>) {
  const remainingBySku = new Map([...stocks].map(([skuId, { soreInventory }]) => [skuId, soreInventory]))
  for (const line of deliveryLines()) {
    const { skuId, qty } = line.goods
    if (line.deliveryTypeId !== comesFrom.here) continue
    const rest = subtract(remainingBySku.get(skuId) ?? 0, qty)
    if (rest >= 0) remainingBySku.set(skuId, rest)
    else if (stocks.get(skuId)?.cloudWarehouseInventory) change(line, fromOthers)
  }
}

interface Wanted {
  goods: CartLine
  deliveryTypeId: From
  qty: number
}

/** Lines of one SKU that come from the same place count together. */
function together(lines: DeliveryLine[]): Wanted[] {
  const sums = new Map<string, Wanted>()
  for (const { goods, deliveryTypeId } of lines) {
    const key = `${goods.skuId}/${deliveryTypeId}`
    sums.set(key, { goods, deliveryTypeId, qty: add(sums.get(key)?.qty ?? 0, goods.qty) })
  }
  return [...sums.values()]
}

/** The first goods of which a place has too few. */
const shortOf = (lines: DeliveryLine[], stocks: Map<number, Stocks>) =>
  together(lines).find(({ goods, deliveryTypeId, qty }) => {
    const stock = stocks.get(goods.skuId)
    return qty > ((deliveryTypeId === comesFrom.here ? stock?.soreInventory : stock?.cloudWarehouseInventory) ?? 0)
  })?.goods

/** Whether one of the other shops has all that the customer wants to fetch there. */
export async function isCovered(stockId: number, lines = deliveryLines()) {
  const rows = await cloudStock(
    lines.map(({ goods }) => goods),
    stockId,
  )
  const fetched = lines.map((line) => ({ ...line, deliveryTypeId: comesFrom.cloud }))
  return together(fetched).every(({ goods, qty }) => (cloudQty(rows, goods.skuId) ?? -1) >= qty)
}

/** Why goods can't be delivered as entered, or nothing. With `selfStock` the customer collects them at that shop. */
export async function deliveryFault(
  t: Translate,
  selfStock = Number(sale.sdPosCacheorderConsignees.selfStock),
): Promise<string | undefined> {
  const lines = deliveryLines()
  if (!isDelivery() || !lines.length) return undefined
  if (selfStock)
    return (await isCovered(selfStock, lines))
      ? undefined
      : t('InsufficientInventorySelfPickupStores', '当前自提店铺库存不足')
  const stocks = await stocksOf(lines)
  const short = shortOf(lines, stocks)
  if (short) return `${t('InsufficientInventoryGoods', '当前商品库存不足')}：${short.productName} ${short.skuSpecValue}`
  return lines.some(({ goods, deliveryTypeId }) => deliveryTypeId === comesFrom.here && goods.lotMgt && !goods.batchNo)
    ? t('PleaseSelectBatch', '请选择批次')
    : undefined
}
