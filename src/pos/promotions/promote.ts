import { showError, type Translate } from '@/api'
import { dialogs, toast, withLoading } from '@/platform'
import { hasGivenPrice } from '../cart/price'
import type { CartLine } from '../sale/sale'
import {
  inquiryActivity,
  isInquiryActivity,
  lineActivity,
  selectCurrentpromotionData,
  transferToNormalSales,
} from './lineActivity'
import { changePromotion } from './question'

/** Offers a line the promotions that it may have. */
export async function promote(line: CartLine, t: Translate) {
  if (line.exchangeNotSatisfied) {
    const sells = await dialogs.confirm({
      content: t('sellAsUsual', '{0} 的换购条件未满足，改为正常销售？', line.productName),
      confirmText: t('sellAsUsualYes', '正常销售'),
    })
    if (sells) transferToNormalSales(line)
    return
  }
  if (!isInquiryActivity(line)) return
  try {
    const activities = await withLoading(t('activityInquiry', '活动查询中，请稍候'), () => inquiryActivity(line))
    const isTyped = hasGivenPrice(line)
    if (!activities.length && !lineActivity(line) && !isTyped) return toast(t('noActivity', '这件商品没有可用的活动'))
    const choice = await changePromotion(activities, { current: lineActivity(line), isTyped })
    if (choice) selectCurrentpromotionData(line, choice === 'none' ? undefined : choice)
  } catch (error) {
    showError(error)
  }
}
