import type { Translate } from '@/api'
import { toast, withLoading } from '@/platform'
import { counterFoodInfo, loadCounterFoodInfo } from '../stock/orderingCentre'

/** How long (ms) a sale waits for an answer that it could do without. */
const patience = 3000

/** Whether the customer is called by a code. A till that hasn't learnt it yet asks once more; without an answer the sale goes on. */
export async function wantsFoodCode(t: Translate) {
  if (counterFoodInfo.value === undefined) {
    const wait = new Promise<void>((resolve) => setTimeout(resolve, patience))
    await withLoading(t('LoadingText', '加载中'), () => Promise.race([loadCounterFoodInfo(), wait]))
  }
  if (counterFoodInfo.value === undefined) toast(t('foodCodeUnknown', '没有查到取餐码设置，这一单没有取餐码'))
  return !!counterFoodInfo.value?.mealPickupRule
}

/** Checks a pickup code, which is called out and typed on a screen with few keys. */
export function foodCodeFault(text: string, t: Translate) {
  if (!text) return t('foodCodeMissing', 'POS销售须录入取餐码，请处理！')
  return /[^A-Za-z0-9]/.test(text) ? t('OnlyNumbersAndLetters', '只能输入数字和字母') : undefined
}
