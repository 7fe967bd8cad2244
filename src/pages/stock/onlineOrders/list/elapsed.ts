import type { Text } from '@/api'
import { readDate, serverTime } from '@/common'

/** How long ago something happened: in minutes, in hours below two days, or else in days. */
export function elapsed(since: string, now = serverTime().getTime()): Text {
  const minutes = Math.max(0, Math.floor((now - readDate(since).getTime()) / 60_000))
  if (minutes < 60) return ['elapsedMinutes', '{0}分钟', minutes]
  const hours = Math.floor(minutes / 60)
  return hours < 48 ? ['elapsedHours', '{0}小时', hours] : ['elapsedDays', '{0}天', Math.floor(hours / 24)]
}
