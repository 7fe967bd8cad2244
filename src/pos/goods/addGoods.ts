import { showError, type Translate } from '@/api'
import { toast, withLoading } from '@/platform'
import { lastSale } from '../order/afterSale'
import { isLocked } from '../money/checkout'
import { cart } from '../sale'
import { splitCommodityBySku } from '../totals'
import { buyLimitFault } from './buyLimits'
import { enterGoods, type Chosen } from './enterGoods'
import { findGoods } from './findGoods'
import { mayEnterGoods } from './mayEnterGoods'
import { newLine } from './newLine'

/** Goods that were chosen on the screen take the road of scanned ones. Answers whether they are in the cart; whoever is refused has been told why. */
export async function addGoods(barcode: string, chosen: Chosen, t: Translate): Promise<boolean> {
  const why = isLocked() ? t('orderStillOpen', '上一单的结果还没有确认，请先完成收款') : mayEnterGoods(t)
  if (why) return refuse(why)
  try {
    return await withLoading(t('executing', '正在执行，请稍候'), async () => {
      const found = await findGoods(barcode, t)
      if ('refusal' in found) return refuse(found.refusal)
      const { skuId } = found.goods
      const beyond = await buyLimitFault(t, [...splitCommodityBySku(cart()).filter((line) => line.skuId === skuId), { ...newLine(found.goods), qty: chosen.qty ?? 1 }])
      if (beyond) return refuse(beyond)
      const entered = enterGoods(found, t, chosen)
      if ('refusal' in entered) return refuse(entered.refusal)
      lastSale.value = undefined
      toast(entered.warning ?? t('AddedSuccessfully1', '添加成功!'), { icon: entered.warning ? undefined : 'success' })
      return true
    })
  } catch (error) {
    showError(error)
    return false
  }
}

function refuse(why: string) {
  toast(why)
  return false
}
