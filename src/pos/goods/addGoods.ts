import { showError, type Translate } from '@/api'
import { toast, withLoading } from '@/platform'
import { withTimeLimit } from '@/scan'
import { endLastSale } from '../orders/lastSale'
import { activitiesToChoose } from '../promotions/choice'
import { choosePromotion } from '../promotions/question'
import { isNextReturned } from '../returns/manualReturn'
import { cart } from '../sale/sale'
import { splitCommodityBySku } from '../cart/totals'
import { lookUpOtherSizes } from './lookUpOtherSizes'
import { buyLimitFault } from './buyLimits'
import { enterGoods, type Chosen, type Entered } from './enterGoods'
import { findGoods, type NotForSale } from './findGoods'
import type { Listed } from './goodsQuestions'
import { mayEnterGoods } from '../counter/mayEnterGoods'
import { newLine } from '../cart/newLine'
import { chooseProperties } from './propertyQuestion'

/**
 * Adds goods that were chosen on the screen. `enter` puts them into the cart or returns why not. Returns whether they
 * were added, after telling the cashier.
 */
export async function addChosenGoods(t: Translate, enter: () => Promise<Entered | NotForSale>): Promise<boolean> {
  const why = mayEnterGoods(t)
  try {
    const entered = why ? { refusal: why } : await enter()
    if ('refusal' in entered) {
      if (entered.refusal) toast(entered.refusal)
      return false
    }
    endLastSale()
    lookUpOtherSizes(entered.line)
    toast(
      entered.warning ?? t('AddedSuccessfully1', '添加成功!'),
      entered.warning ? {} : { icon: 'success', duration: 1000 },
    )
    return true
  } catch (error) {
    showError(error)
    return false
  }
}

export const whileEntering = <T>(t: Translate, work: () => Promise<T>) =>
  withLoading(t('executing', '正在执行，请稍候'), work)

/** Adds chosen goods in the same way as scanned ones. */
export const addGoods = (goods: Listed, chosen: Chosen, t: Translate) =>
  addChosenGoods(t, async () => {
    const { qty = 1 } = chosen
    const found = await whileEntering(t, async () => {
      const answer = await findGoods(goods, t, qty)
      if ('refusal' in answer) return answer
      const { skuId } = answer.goods
      const same = splitCommodityBySku(cart()).filter((line) => line.skuId === skuId)
      const beyond = isNextReturned()
        ? undefined
        : await withTimeLimit(buyLimitFault(t, [...same, { ...newLine(answer.goods), qty }]))
      return beyond ? { refusal: beyond } : answer
    })
    if ('refusal' in found) return found
    const givenUp = { refusal: t('pieceNotAdded', '这一件没有加入') }
    const needsProperties = chosen.productProperty === undefined && !!found.properties?.length
    const productProperty = needsProperties
      ? await chooseProperties(found.goods.productName, found.properties!)
      : (chosen.productProperty ?? '')
    if (productProperty === undefined) return givenUp
    const activities = chosen.addOn || chosen.giftCouponCode ? undefined : activitiesToChoose(found)
    const activity = activities && (await choosePromotion(activities))
    return activities && !activity ? givenUp : enterGoods(found, t, { ...chosen, productProperty, activity })
  })
