import type { Translate } from '@/api'
import { toast } from '@/platform'
import { isLimitedToAgreedGoods } from '@/pos/cart'
import { mayEnterGoods, openBeside } from '@/pos/counter'
import { listAllGoods } from '@/pos/coupons'
import { sale, saleTypes } from '@/pos/sale'

/** Opens the list of goods for this sale, searched for the typed text. */
export function switchGoods(t: Translate, productCode = '') {
  const type = sale.currentSalesType
  const why =
    mayEnterGoods(t) ??
    (type === saleTypes.otherOfSoldOrder ? t('noGoodsInSaleType', '当前销售类型不可添加商品') : undefined) ??
    (isLimitedToAgreedGoods() ? t('DetailsCannotBeUsed', '团购明细约束不能使用此功能') : undefined)
  if (why) return toast(why)
  listAllGoods()
  return openBeside(
    type === saleTypes.forCoupon
      ? 'skuChooseGoods/skuChooseGoodsRouter/skuChooseGoodsRouter'
      : 'chooseGoods/chooseGoodsRouter/chooseGoodsRouter',
    { productCode },
  )
}
