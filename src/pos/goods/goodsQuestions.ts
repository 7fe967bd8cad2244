import { call } from '@/api'
import { serverTime } from '@/common'
import { subtract } from '@/common/posArithmetic'
import { scanPatience } from '@/scan'
import { organisationNumber, ParameterHandle } from '../counter/parameters'
import { isOn } from '../counter/switches'
import { salesWith, till } from '../sale/sale'
import { sale } from '../sale/state'
import type { Goods } from '../stock/listedGoods'
import {
  availableOf,
  Inventory_GetClearOutInventory,
  Inventory_GetGeneralInventory,
  Inventory_GetQueryPendingInvInfo,
  mayBeShort,
  type Asking,
} from '../stock/stockQuestions'
import type { FoundGoods } from './findGoods'

/** The goods that a code stands for, or nothing. */
export function GetProductInfoByBarcodeSinge(barCode: string, options?: { quiet: boolean; timeout: number }) {
  const { stockId, opAreaId, shopId, ouId } = till()
  const question = {
    itemClassList: [{ classList: 0, specslist: [{ specValues: '' }], propertylist: [{ propertyValueID: 0 }] }],
    inventoryStatus: [2, 3],
    brandID: 0,
    itemID: 0,
    barCode,
    stockId,
    opAreaId,
    ShopId: shopId,
    OuID: ouId,
    skipCount: 0,
    maxResultCount: 10,
  }
  return call.post<Goods | null>('mcOuPrice', 'Price/GetProductInfoByBarcodeSinge', question, options)
}

/** What a list says of its goods. Several may have the same barcode, and new ones or services have none. */
export type Listed = Partial<Pick<Goods, 'skuId' | 'barcode' | 'skuCode'>>

/** The goods that were chosen from a list, and the code that has found them. */
export async function goodsFromList({ skuId, barcode, skuCode }: Listed) {
  for (const code of [barcode, skuCode]) {
    const goods = code ? await GetProductInfoByBarcodeSinge(code) : null
    if (code && goods && (!skuId || goods.skuId === skuId)) return { goods, code }
  }
  return undefined
}

/** Whether a code may stand for goods; true if there is no answer. The cashier is waiting for it. */
export const mayBeGoods = (code: string) =>
  GetProductInfoByBarcodeSinge(code, { quiet: true, timeout: scanPatience }).then(Boolean, () => true)

/** Goods without a supply price can't be settled with the franchisee. */
export async function hasNoSupplyPrice({ productId }: Goods) {
  if (!organisationNumber('SC0002')) return false
  const without = await call.post<number[] | null>('settlementPort', 'ScProduct/ProductVerification', {
    productId: [productId],
  })
  return !!without?.length
}

export async function isSoldAtRegularPrice({ productId }: Goods) {
  if (
    !organisationNumber('SD0093') ||
    !salesWith.pricePlans.includes(sale.currentSalesType) ||
    !isOn('isOpenPositivePriceSaleProject')
  )
    return false
  const { ouId, shopId } = till()
  const memberGradeId = sale.memberDetail?.cardCode ? sale.memberDetail.gradeId : 0
  const question = { billDate: serverTime().toISOString(), ouId, shopId, memberGradeId, productIds: [productId] }
  return !!(
    await call.post<number[] | null>('retailPort', 'SdProductBuylimitTactic/PositivePriceSaleProductList', question)
  )?.includes(productId)
}

/**
 * The stock that this sale can use. If `SD0011` is on, pieces in orders on hold aren't included. Services have no
 * stock, and goods in batches are counted by batch: for both, only what the counter has declared sold out counts here.
 */
export async function stockOf(
  goods: Goods,
  options: Asking = {},
  inBatches = false,
): Promise<Pick<FoundGoods, 'available' | 'isSoldOut' | 'mayBeShort' | 'onHold'>> {
  const { skuId } = goods
  const hasStock = !goods.isServiceCategory && !inBatches
  if (!hasStock && !isOn('isSoldout')) return {}
  const isShortAllowed = mayBeShort()
  const [clearOutRows, stockRows, heldRows] = await Promise.all([
    Inventory_GetClearOutInventory([goods], options),
    !hasStock || (isShortAllowed && !organisationNumber('SD0157'))
      ? []
      : Inventory_GetGeneralInventory([skuId], options),
    ParameterHandle('SD0011') && !isShortAllowed ? Inventory_GetQueryPendingInvInfo([skuId], options) : [],
  ])
  const [soldOutRow] = clearOutRows.filter((row) => row.isSoldout)
  const onHold = heldRows[0]?.invQty ?? 0
  // Goods that the counter has declared sold out can't be oversold, whatever the settings allow.
  if (soldOutRow) return { isSoldOut: true, available: subtract(soldOutRow.invQty, onHold) }
  // Goods whose stock isn't counted are never short: a reminder with each piece would be pointless.
  if (!hasStock || (isShortAllowed && !stockRows.length)) return {}
  return { mayBeShort: isShortAllowed, available: subtract(availableOf(stockRows, skuId), onHold), onHold }
}
