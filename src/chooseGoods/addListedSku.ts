import type { Translate } from '@/api'
import { toast } from '@/platform'
import { giftCoupon } from '@/pos/coupons'
import { addGoods } from '@/pos/goods'
import { sale } from '@/pos/sale'
import type { ListedGoods } from '@/pos/stock'
import { oneTap } from './oneTap'

/** Adds one piece of a listed SKU to the cart. */
export const addListedSku = oneTap(async (goods: ListedGoods, t: Translate) => {
  const exchangeable = sale.acticitySearchGoods?.exchangeableQuantity
  const why = goods.uniqueMgt
    ? t('uniqueCodeManagement', '当前商品已启用唯一码管理，请扫描唯一码录入')
    : exchangeable !== undefined && Number(exchangeable) <= 0
      ? t('ExchangeableQuantity', '可换购数量：{0}', exchangeable)
      : undefined
  if (why) toast(why)
  return !why && addGoods(goods, { giftCouponCode: giftCoupon()?.couponCode }, t)
})
