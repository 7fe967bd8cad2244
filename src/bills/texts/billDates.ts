import type { Text, Translate } from '@/api'
import { dateText, GET_DAY, GetDateTime, readDate, serverTime } from '@/common'

/** The last days as two dates, today included: "2024/5/1". */
export const getTimerange = (days: number) =>
  [GET_DAY(-days), serverTime()].map((date) => dateText(date, 'Y/n/j')) as [string, string]

const units: [below: number, unit: number, name: Text][] = [
  [60_000, 1000, ['secondUnit', '秒']],
  [3_600_000, 60_000, ['minuteUnit', '分钟']],
  [86_400_000, 3_600_000, ['hourUnit', '小时']],
  [Infinity, 86_400_000, ['Days2', '天']],
]

interface Dated {
  createdTime?: string | Date
  createdBy?: string
  modifiedTime?: string | Date | null
  modifiedBy?: string
}

/** When a bill was made, and how long ago somebody changed it. `t` reads the pack "soldOrderApp". */
export function dateHandler(bill: Dated, t: Translate) {
  const label = t('BillDate', '开单日期')
  if (!bill.createdTime) return `${label}: ${GetDateTime(serverTime(), 'date')}`
  const [time, person] = bill.modifiedTime ? [bill.modifiedTime, bill.modifiedBy] : [bill.createdTime, bill.createdBy]
  const ago = serverTime().getTime() - readDate(time).getTime()
  const [, size, name] = units.find(([below]) => ago < below)!
  const count = Math.floor(ago / size)
  const elapsed = `${count}${t(...name, count)}${t('front', '前')}`
  return `${label}: ${GetDateTime(bill.createdTime, 'date')}, ${t('UpdateOn', '更新于')} ${person ?? ''} ${elapsed}`
}
