import type { Translate } from '@/api'
import type { SelectBatch } from '@/bills/questions'
import { dateText, plainDay } from '@/common'

/** Keeps only digits, letters and Chinese characters, which labels and codes can carry. */
export const cleanBatchNo = (text: string) => text.replace(/[^0-9a-zA-Z\u4e00-\u9fa5]/g, '')

/** The expiry date of goods that were produced on this day: "2024-02-28" with 2 days returns "2024/03/01". */
export function expiryOf(productionDate: string, validDays = 0) {
  if (!productionDate) return ''
  // A day of the calendar, not a moment: it is the same in every time zone.
  const [year, month, day] = productionDate.split('-').map(Number)
  return dateText(new Date(year, month - 1, day + Number(validDays || 0)), 'Y/m/d')
}

/** The message for the first field that is missing. */
export function faultOf({ ouId, batchNo, validityMgt, productionDate }: SelectBatch, t: Translate) {
  if (!Number(ouId)) return t('selectOuTips001', '请先选择业务组织')
  if (!batchNo) return t('PleaseEnterTheBatchNum', '请填写批次')
  if (validityMgt && !productionDate) return t('PleaseFillProductionDateTip', '商品已开启有效期管理，请填写生产日期！')
}

/** A batch that the warehouse has already. */
export interface KnownBatch {
  productionDate?: string
  status?: number
}

/** Whether a colleague's batch with the same number is the one that was typed. An empty date matches any. */
export const isSameBatch = (known: KnownBatch, typed: Pick<SelectBatch, 'productionDate' | 'status'>) =>
  (!typed.productionDate || plainDay(known.productionDate) === typed.productionDate) &&
  (known.status === undefined || Number(known.status) === Number(typed.status))
