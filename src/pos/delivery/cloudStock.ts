import { call, type Translate } from '@/api'
import { kept } from '@/store'
import { atCounter, sale } from '../sale/state'
import { cloudSchemeOf } from '../stock/addresses'
import { isDelivery, till } from '../sale/sale'

/** Pieces that the chain's other shops have for this one's customers. */
export interface CloudRow {
  skuId?: number
  /** The goods that these are a part of. */
  soureSkuId?: number
  qty: number
}

/** The shops that supply each other, as set in this shop's scheme; nothing if it has no scheme. */
export async function cloudScheme() {
  const { shopId } = till()
  const known = atCounter.cloudStorageScheme
  if (known?.tacticId && Number(known.shopId) === shopId) return known
  const found = await cloudSchemeOf(shopId)
  if (found) atCounter.cloudStorageScheme = found
  return found
}

/** The shop where the customer fetches the goods, once it is chosen. */
const pickUpStock = () => Number(sale.sdPosCacheorderConsignees.selfStock) || 0

/** What the other shops have of these goods together, or one of them alone. */
export async function cloudStock(goods: { productId: number; skuId: number }[], stockId = 0): Promise<CloudRow[]> {
  const scheme = await cloudScheme()
  if (!scheme) return []
  const found = await call.post<{ cloudStockProductDateList?: CloudRow[] | null } | null>(
    'inventoryPort',
    `HubInvPhysicalManagement/${stockId ? 'CloudStockDtlDate' : 'CloudStockDate'}`,
    {
      groupId: kept.USER_INFO.get()?.groupId,
      clundtacticids: [scheme.tacticId],
      ouid: scheme.ouId,
      stockIds: [stockId || till().stockId],
      cloudProductList: goods.map(({ productId, skuId }) => ({ sequence: 0, productId, skuId, barCode: 'skuid' })),
    },
    { quiet: true },
  )
  const rows = found?.cloudStockProductDateList ?? []
  // Some answers don't say which article their pieces belong to. Then each article is requested alone.
  if (rows.every((row) => row.skuId || row.soureSkuId)) return rows
  if (goods.length > 1) return (await Promise.all(goods.map((one) => cloudStock([one], stockId)))).flat()
  return rows.map((row) => ({ ...row, skuId: goods[0].skuId }))
}

export interface CloudShop {
  shopId: number
  stockId: number
  shopName: string
}

/** The shops where a customer of this one can fetch goods. */
export async function pickUpShops() {
  const scheme = await cloudScheme()
  const shops =
    scheme &&
    (await call.get<CloudShop[] | null>('inventoryPort', 'InvCloudTacticManagement/GetCloudShopDropDown', {
      id: scheme.tacticId,
    }))
  return (shops ?? []).filter(({ shopId }) => shopId !== till().shopId)
}

/** Pieces of a SKU, or undefined where no shop has it. The scarcest component limits the number. */
export const cloudQty = (rows: CloudRow[], skuId: number) =>
  rows.reduce<number | undefined>((found, row) => {
    if (row.soureSkuId) return row.soureSkuId === skuId && (found === undefined || row.qty < found) ? row.qty : found
    return row.skuId === skuId ? row.qty : found
  }, undefined)

/** The other shops' answer about goods, requested together with this shop's own stock. */
export interface CloudAnswer {
  /** The whole sale comes from the shop where the customer fetches it. */
  isPickUp: boolean
  qty?: number
  fault?: string
}

/** Requests the other shops' stock, in a sale with delivery. */
export async function askCloud(
  goods: { productId: number; skuId: number; isServiceCategory?: boolean },
  t: Translate,
): Promise<CloudAnswer | undefined> {
  if (!isDelivery() || goods.isServiceCategory) return undefined
  const stockId = pickUpStock()
  try {
    return { isPickUp: !!stockId, qty: cloudQty(await cloudStock([goods], stockId), goods.skuId) }
  } catch (error) {
    // This shop may have the goods all the same.
    return { isPickUp: !!stockId, fault: (error as Error).message || t('cloudStockFailed', '云仓库存调用异常') }
  }
}

/** Why the other shops can't deliver so many pieces in all, or nothing. */
export function cloudRefusal({ isPickUp, qty, fault }: CloudAnswer, needed: number, t: Translate) {
  if (fault) return fault
  if (qty === undefined)
    return isPickUp
      ? t('productDoesNotExist', '当前选择的自提店铺下不存在此商品')
      : t('notExistCloud', '云仓中不存在此商品')
  return needed > qty ? t('InsufficientInventoryGoods', '当前商品库存不足') : undefined
}
