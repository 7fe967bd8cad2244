import type { Translate } from '@/api'
import { divide, multiply } from '@/common/posArithmetic'
import { discountCoupon } from './benefitKinds'
import { sale } from '../sale/state'
import { noActivities } from './activity'
import { changeCart } from './cart'
import { atOwnPrice } from './memberPrice'
import { maySell } from '../counter/mayEnterGoods'
import { DigitalTypeParameters, organisationNumber } from '../counter/parameters'
import { MemberPositivePriceCoupons } from './regularPrice'
import { roundLineAmount, priced } from './price'
import { salesWith, saleTypes, type CartLine } from '../sale/sale'

/** Whether the price of a line may be typed now, and the message for the cashier if not. */
export function isChangePrice(line: CartLine, t: Translate): { type: boolean; msg: string } {
  const no = (msg: string) => ({ type: false, msg })
  const type = sale.currentSalesType
  const rule = DigitalTypeParameters('SD0030')
  if (!maySell('ChangeAmountSales') && !maySell('ChangeDiscountSales'))
    return no(t('noRightToChangePrice', '您没有改价权限'))
  if (discountCoupon()) return no(t('DiscountCouponNotChangeDiscount', '使用了折扣券不允许改折扣'))
  if (MemberPositivePriceCoupons()) return no(t('regularPriceCouponInUse', '使用了正价券，商品按正价销售'))
  const isFixed =
    rule === 0 ||
    salesWith.fixedPrices.includes(type) ||
    line.isPositivePrice ||
    line.saleTypeID === saleTypes.gift ||
    line.packageId ||
    (salesWith.returnedGoods.includes(type) &&
      ((rule === 1 && sale.returnGoodsDatas) || (line.sourceBillNo && line.sourceBillNo !== '0')))
  return isFixed ? no(t('priceIsFixed', '此商品不允许改价')) : { type: true, msg: '' }
}

/** Decimal places of a discount. */
export const discountDecimals = () => Math.ceil(organisationNumber('Sys0002')) || 4

/** A line at a unit price that somebody has typed. Its promotions are removed. */
export function atTypedPrice(line: CartLine, typedPrice: number): CartLine {
  const discount = line.retailPrice ? Number(divide(typedPrice, line.retailPrice).toFixed(discountDecimals())) : 1
  return priced(
    { ...line, ...noActivities(), typedPrice, discount, isUpdatePrice: true },
    { paysMemberPrice: false, round: roundLineAmount },
  )
}

/** The retail price after a discount: 0.85 takes 15 % off. Not rounded, as the line's amount is rounded as a whole. */
export const discountedPrice = ({ retailPrice }: CartLine, discount: number) => multiply(retailPrice, discount)

/**
 * Returned goods can't be worth more than their price, whatever was typed before. Old gold has no price, so any typed
 * amount is allowed.
 */
export function isPriceTooHigh(line: CartLine, price: number) {
  if (line.qty >= 0) return false
  const own = atOwnPrice({ ...line, typedPrice: undefined, heldPrice: undefined, isUpdatePrice: false }).payPrice
  return own > 0 && atTypedPrice(line, price).payPrice > own
}

/** Gives a line of the cart a typed unit price. */
export const AmountCalculation = (line: CartLine, price: number) =>
  changeCart((lines) => lines.map((other) => (other.lineId === line.lineId ? atTypedPrice(other, price) : other)))
