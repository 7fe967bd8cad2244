import type { Translate } from '@/api'
import { toast } from '@/platform'
import { state } from '@/store'
import { addGoods } from '../goods/addGoods'
import { openBeside } from '../counter/open'
import { cart, type CartLine } from '../sale/sale'
import { inFirst, inSecond, isSame, type Activity } from './activity'
import type { ActivitySku } from './activityGoods'

/** The promotion by which a line lets other goods be had at an exchange price. */
export const exchangeOf = (line: CartLine) =>
  line.qty > 0 && line.saleTypeID !== 2 && Number(line.swapProductQty) > 0 ? (line.matchRule1 ? inSecond(line) : line.matchRule ? inFirst(line) : undefined) : undefined

/** How many pieces a promotion still lets be exchanged. */
export function exchangeableQuantity(activity: Activity) {
  const allowed = cart().filter((line) => isSame(exchangeOf(line), activity)).pop()?.swapProductQty ?? 0
  const taken = cart().filter((line) => line.saleTypeID === 2 && line.qty > 0 && isSame(inFirst(line), activity))
  return allowed - taken.reduce((sum, line) => sum + line.qty, 0)
}

/** Shows what may be had in exchange beside a line. */
export function openExchange(line: CartLine) {
  state.acticitySearchGoods = exchangeOf(line) as never
  return openBeside('exchangeGoods/exchangeGoods', {})
}

/** One piece at its exchange price, by the road of all goods. */
export async function exchange({ barcode, payamount, uniqueMgt }: ActivitySku, activity: Activity, t: Translate) {
  const left = exchangeableQuantity(activity)
  const why = uniqueMgt ? t('uniqueCodeManagement', '当前商品已启用唯一码管理，请扫描唯一码录入') : left <= 0 ? t('ExchangeableQuantity', '可换购数量：{0}', left) : undefined
  if (why) toast(why)
  return !why && addGoods(barcode, { exchange: { activity, price: payamount ?? 0 } }, t)
}
