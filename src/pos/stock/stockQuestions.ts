import { call } from '@/api'
import { sale } from '../sale/state'
import { organisationNumber, ParameterHandle } from '../counter/parameters'
import { isDelivery, till } from '../sale/sale'
import { isOn } from '../counter/switches'
import type { Goods } from './listedGoods'

/** Without `quiet`, a failed request shows the cashier a message. */
export interface Asking {
  quiet?: boolean
  timeout?: number
}

export interface StockRow {
  skuId: number
  soureSkuId?: number
  invQty: number
  isSoldout?: boolean
}

/** Asks how many pieces may still be sold of goods that the counter has declared sold out. */
export async function Inventory_GetClearOutInventory(
  goods: { productId: number; skuId: number; isSoldout?: boolean }[],
  asking: Asking = {},
): Promise<StockRow[]> {
  if (!goods.length || !isOn('isSoldout')) return []
  const { ouId, shopId, counterId } = till()
  const skus = [
    ...new Map(goods.map(({ productId, skuId }) => [`${productId}/${skuId}`, { productId, skuId }])).values(),
  ]
  const rows =
    (await call.post<{ skuId: number; isSoldout: boolean; qty: number }[] | null>(
      'retailPort',
      'SdSoldout/GetPosSoldoutSkuInvQty',
      { ouId, shopId, counterId, skus },
      asking,
    )) ?? []
  return goods.map(({ skuId, isSoldout }) => {
    const row = rows.find((other) => other.skuId === skuId)
    return { skuId, isSoldout: rows.length ? !!row?.isSoldout : !!isSoldout, invQty: row?.qty ?? 0 }
  })
}

/** Asks how many pieces may still be sold of products, whatever their colour and size. */
export async function Inventory_GetPosSoldoutProductInvQty(goods: { productId: number }[]) {
  if (!goods.length || !isOn('isSoldout')) return []
  const { ouId, shopId, counterId } = till()
  const productIds = [...new Set(goods.map(({ productId }) => productId))]
  const rows =
    (await call.post<{ productId: number; isSoldout: boolean; qty: number }[] | null>(
      'retailPort',
      'SdSoldout/GetPosSoldoutProductInvQty',
      { ouId, shopId, counterId, productIds },
    )) ?? []
  return rows.map(({ productId, isSoldout, qty }) => ({ productId, isSoldout, invQty: qty ?? 0 }))
}

/** Asks how many pieces of these SKUs the shop has. */
export async function Inventory_GetGeneralInventory(skuIds: number[], asking: Asking = {}) {
  const { ouId, stockId } = till()
  const queryInvQtyDtos = skuIds.map((skuId) => ({ skuId, ouId, stockId, invQty: 0 }))
  const rows = await call.post<StockRow[] | null>(
    'inventoryPort',
    'HubInvPhysicalManagement/QueryInvQty',
    { queryInvQtyDtos, soureType: organisationNumber('SD0201') },
    asking,
  )
  return (rows ?? []).map((row) => ({ ...row, invQty: row.invQty && Number(row.invQty) }))
}

/** Pieces in orders on hold, except for the order that is in the cart. */
export async function Inventory_GetQueryPendingInvInfo(skuIds: number[], asking: Asking = {}): Promise<StockRow[]> {
  const { ouId, shopId, stockId } = till()
  const billCode = (sale.sdPosCacheorder?.billCode as string | undefined) ?? ''
  const question = { skuId: 0, skuIds: [...new Set(skuIds)], billCode, ouId, stockId, shopId }
  const rows =
    (await call.post<{ skuId: number; qty?: number; selectQty?: number }[] | null>(
      'retailPort',
      'SdPosCacheorder/QueryPendingInvInfo',
      question,
      asking,
    )) ?? []
  if (!rows.length) return []
  return skuIds.map((skuId) => {
    const row = rows.find((other) => other.skuId === skuId)
    return { skuId, invQty: row?.qty ?? row?.selectQty ?? 0 }
  })
}

/** Whether more may be sold than is in stock. Other shops deliver only what they have. */
export const mayBeShort = () => ParameterHandle('SD0010') && !isDelivery()

/** The pieces of a SKU that can be sold. Its components lower them, unless one has run out: `cloudQty` has another rule there. */
export const availableOf = (rows: StockRow[], skuId: number) =>
  rows.reduce((found, row) => {
    if (row.soureSkuId) return row.soureSkuId === skuId && (row.invQty < found || found === 0) ? row.invQty : found
    return row.skuId === skuId ? row.invQty : found
  }, 0)

/**
 * The pieces of a SKU that a screen shows as left. Nothing for services, nor for goods that are never booked in, if
 * more may be sold than is in stock: the books don't know them, or have less than none.
 */
export function piecesLeftOf(
  rows: StockRow[],
  { skuId, isServiceCategory }: Pick<Goods, 'skuId' | 'isServiceCategory'>,
) {
  const left = availableOf(rows, skuId)
  const isBooked = left >= 0 && rows.some((row) => [row.skuId, row.soureSkuId].includes(skuId))
  return isServiceCategory || (mayBeShort() && !isBooked) ? undefined : left
}
