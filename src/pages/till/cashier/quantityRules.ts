import type { Translate } from '@/api'

/** Why a typed quantity is invalid, or nothing. It may have `digits` digits; `maxQty` is the quantity agreed on. */
export function quantityFault(text: string, digits: number, t: Translate, maxQty = Infinity): string | undefined {
  if (/^\d+\.\d*$/.test(text)) return t('quantityGoodsMustInteger', '商品数量必须是整数')
  if (/[^0-9]/.test(text)) return t('OnlyNumbers', '只能输入数字')
  if (!Number(text)) return t('EnterNumberGreaterThan0', '请输入大于0的数字')
  if (String(Number(text)).length > digits)
    return t('MaximumSalesQuantityPrompt', '销售数量最大为{0}位，请检查后重新录入', digits)
  return Number(text) > maxQty ? t('agreedQuantity', '团购约定的数量是 {0} 件', maxQty) : undefined
}
