import type { Translate } from '@/api'
import { toast } from '@/platform'
import { sale } from '../sale/state'
import { addGoods } from './addGoods'
import { openBeside } from '../counter/open'
import { cart, saleTypes, type CartLine } from '../sale/sale'
import { firstActivity, isSameActivity, type Activity } from '../cart/activity'
import { addOnCondition } from '../cart/addOns'
import type { ActivitySku } from '../promotions/activityGoods'

/** The promotion by which a line lets other goods be bought cheaper now. */
export function addOnActivity(line: CartLine) {
  const { activity, isMet } = addOnCondition(line)
  return isMet ? activity : undefined
}

/** How many more pieces a promotion lets the customer buy cheaper. */
export function addOnsLeft(activity: Activity) {
  const allowedQty =
    cart()
      .filter((line) => isSameActivity(addOnActivity(line), activity))
      .pop()?.swapProductQty ?? 0
  const addOnLines = cart().filter(
    (line) => line.saleTypeID === saleTypes.gift && line.qty > 0 && isSameActivity(firstActivity(line), activity),
  )
  return allowedQty - addOnLines.reduce((sum, line) => sum + line.qty, 0)
}

/** Shows the goods that can be bought cheaper with a line. */
export function openAddOns(line: CartLine) {
  sale.acticitySearchGoods = addOnActivity(line) ?? null
  return openBeside('exchangeGoods/exchangeGoods', { line: line.lineId })
}

/** Adds one piece at its lower price, in the same way as other goods, and by its own code if it has one. */
export async function buyAddOn(goods: ActivitySku, activity: Activity, t: Translate, pieceCode?: string) {
  const { skuId, payamount: price, uniqueMgt, productProperty } = goods
  const piecesLeft = addOnsLeft(activity)
  const why =
    piecesLeft <= 0
      ? t('ExchangeableQuantity', '可换购数量：{0}', piecesLeft)
      : uniqueMgt && !pieceCode
        ? t('uniqueCodeManagement', '当前商品已启用唯一码管理，请扫描唯一码录入')
        : undefined
  if (why) toast(why)
  return (
    !why &&
    addGoods(pieceCode ? { skuId, barcode: pieceCode } : goods, { addOn: { activity, price }, productProperty }, t)
  )
}
