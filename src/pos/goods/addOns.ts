import type { Translate } from '@/api'
import { toast } from '@/platform'
import { sale } from '../sale/state'
import { addGoods } from './addGoods'
import { openBeside } from '../counter/open'
import { cart, saleTypes, type CartLine } from '../sale/sale'
import { inFirst, isSame, type Activity } from '../cart/activity'
import { earnsBy } from '../cart/addOns'
import type { ActivitySku } from '../promotions/activityGoods'

/** The promotion by which a line lets other goods be bought cheaper now. */
export function addOnsOf(line: CartLine) {
  const { activity, isMet } = earnsBy(line)
  return isMet ? activity : undefined
}

/** How many more pieces a promotion lets the customer buy cheaper. */
export function addOnsLeft(activity: Activity) {
  const allowed =
    cart()
      .filter((line) => isSame(addOnsOf(line), activity))
      .pop()?.swapProductQty ?? 0
  const taken = cart().filter(
    (line) => line.saleTypeID === saleTypes.gift && line.qty > 0 && isSame(inFirst(line), activity),
  )
  return allowed - taken.reduce((sum, line) => sum + line.qty, 0)
}

/** Shows the goods that can be bought cheaper with a line. */
export function openAddOns(line: CartLine) {
  sale.acticitySearchGoods = addOnsOf(line) ?? null
  return openBeside('exchangeGoods/exchangeGoods', { line: line.lineId })
}

/** Adds one piece at its lower price, in the same way as other goods, and by its own code if it has one. */
export async function buyAddOn(goods: ActivitySku, activity: Activity, t: Translate, pieceCode?: string) {
  const { skuId, payamount: price, uniqueMgt, productProperty } = goods
  const left = addOnsLeft(activity)
  const why =
    left <= 0
      ? t('ExchangeableQuantity', '可换购数量：{0}', left)
      : uniqueMgt && !pieceCode
        ? t('uniqueCodeManagement', '当前商品已启用唯一码管理，请扫描唯一码录入')
        : undefined
  if (why) toast(why)
  return (
    !why &&
    addGoods(pieceCode ? { skuId, barcode: pieceCode } : goods, { addOn: { activity, price }, productProperty }, t)
  )
}
