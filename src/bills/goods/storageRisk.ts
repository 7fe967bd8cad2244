import type { Translate } from '@/api'
import { countRisk } from '@/localdb'

/** A warning for users who count on this device, if the browser may clear their counts. */
export function storageRisk(t: Translate) {
  if (countRisk.value === 'cleared')
    return t('countsEndWithApp', '存储空间已满，浏览器删除了本机数据。请现在就提交盘点，提交前不要关闭应用')
  return countRisk.value && t('countsMayBeCleared', '空间不足时，浏览器可能清除盘点，盘完请尽快提交')
}
