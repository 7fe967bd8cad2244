import type { Translate } from '@/api'
import { hasMemberSystem } from '@/members'
import { qtyInCart } from '@/pos/cart'
import { maySell } from '@/pos/counter'
import { couponsFor } from '@/pos/coupons'
import { goodsNameOf, type FoundGoods, type NotForSale } from '@/pos/goods'
import { benefitsRefusal, mayTakeMember, member } from '@/pos/members'
import { cart, sale, saleTypes } from '@/pos/sale'
import type { CodeAnswer } from '@/scan'

/* Why a code didn't become a line, in words that help the cashier on. */

/**
 * Goods that the counter itself has declared sold out may still be there; goods that are only missing in the books are
 * in the cashier's hand.
 */
function shortageAdvice({ goods, available = 0, isSoldOut, onHold = 0 }: FoundGoods, t: Translate) {
  if (isSoldOut)
    return [
      available > 0 ? t('onlyThoseForSale', '沽清库存只剩 {0} 件', available) : t('declaredSoldOut', '今天已沽清'),
      maySell('estimateClarifyPage') ? t('changeSoldOut', '还有货时，请在“沽清”中调整') : t('askManager', '请店长核对'),
    ].join(' · ')
  const isHeld = onHold > 0 && available + onHold > qtyInCart(cart(), ({ skuId }) => skuId === goods.skuId)
  if (isHeld) return t('piecesOnHold', '有 {0} 件在挂单中；若是这位顾客的，先结算本单再取单', onHold)
  const isElsewhere = sale.currentSalesType === saleTypes.normal && maySell('outOfStockSales')
  return [
    available > 0 ? t('onlyThoseInSystem', '系统里只有 {0} 件', available) : t('noneInSystem', '系统里没有库存'),
    isElsewhere
      ? t('inHandOrElsewhere', '商品在手上：请店长核对收货和库存。要从别处发货：缺货销售')
      : t('askManager', '请店长核对'),
  ].join(' · ')
}

/** New cashiers scan cards and coupons here as well: tells them where to use these. */
export function cardAdvice(code: string, t: Translate) {
  const customer = member()
  if (!customer)
    return hasMemberSystem() && mayTakeMember()
      ? t('cardsAndCoupons', '会员卡、券：先点“{0}”', t('CardmobileNumberEntry', '卡号/手机号登入'))
      : undefined
  // A scanner may send small letters.
  const isIt = (couponCode: unknown) => String(couponCode).toLowerCase() === code.toLowerCase()
  const coupons = [customer.coupons, customer.thirdMemberDetail?.coupons].flat()
  const coupon = coupons.find((one) => isIt(one?.couponCode))
  if (!coupon || benefitsRefusal(t)) return undefined
  return couponsFor([coupon], sale.currentSalesType).length
    ? t('couponIsBeside', '优惠券：在会员右边选用')
    : t('couponOtherSale', '该券不适用于当前销售类型')
}

export function refusalOf(
  found: FoundGoods | NotForSale,
  { refusal, lacksStock }: { refusal: string; lacksStock?: true },
  code: string,
  t: Translate,
): CodeAnswer {
  const goods = 'goods' in found ? goodsNameOf(found.goods) : found.goodsName
  return {
    sound: 'error',
    title: refusal,
    goods,
    note: goods || refusal.includes(code) ? undefined : code,
    advice: lacksStock && 'goods' in found ? shortageAdvice(found, t) : undefined,
  }
}
