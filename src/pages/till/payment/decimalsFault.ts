import type { Translate } from '@/api'

/** SD0087 says how exact money is taken: 0 whole, 1 to one decimal; else to the cent. */
export function decimalsFault(text: string, rule: number, t: Translate): string | undefined {
  const [, decimals] = text.split('.')
  if (decimals === undefined) return undefined
  if (rule === 0) return t('collectionAmountInteger', '收款金额只能录入整数')
  if (rule === 1 && decimals.length > 1) return t('collectionDecimalPlaces', '收款金额小数位不能大于{0}位', rule)
  return undefined
}

/** The note and coin keys for a currency when the shop has set none. */
const usualFaceValues = [100, 50, 20, 10, 5, 1, 0.5, 0.2, 0.1]
export const faceKeys = (faceValues: number[] = []) =>
  (faceValues.length ? faceValues : usualFaceValues).filter((value) => value > 0).slice(0, 11)
