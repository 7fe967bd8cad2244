import type { Translate } from '@/api'
import { toast } from '@/platform'
import { addGoods, giftCoupon, sale, type ListedGoods } from '@/pos'

let isBusy = false

/** One piece of a listed SKU goes into the cart. A second tap while the first is looked up adds nothing. */
export async function addListedSku({ barcode, uniqueMgt }: ListedGoods, t: Translate) {
  const exchangeable = sale.acticitySearchGoods?.exchangeableQuantity
  const why = uniqueMgt
    ? t('uniqueCodeManagement', '当前商品已启用唯一码管理，请扫描唯一码录入')
    : exchangeable !== undefined && Number(exchangeable) <= 0
      ? t('ExchangeableQuantity', '可换购数量：{0}', exchangeable)
      : undefined
  if (why) toast(why)
  if (why || isBusy || !barcode) return false
  isBusy = true
  try {
    return await addGoods(barcode, { giftCouponCode: giftCoupon()?.couponCode }, t)
  } finally {
    isBusy = false
  }
}
