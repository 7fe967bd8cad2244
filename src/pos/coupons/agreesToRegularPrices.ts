import type { Translate } from '@/api'
import { dialogs } from '@/platform'

/** With some coupons and cards, goods cost their regular price: the cashier has to agree, or the coupon or card isn't used. */
export const agreesToRegularPrices = (t: Translate) =>
  dialogs.confirm({
    title: t('Tips', '提示'),
    content: t('ContinuePositivePriceSales', '使用该优惠券时商品以正价销售，是否继续使用？'),
  })
