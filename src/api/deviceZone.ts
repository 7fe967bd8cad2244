import { deviceTime } from '@/common'
import { stored, toast } from '@/platform'
import { packText } from './packText'

/** The two time zones that the last message has named. */
const told = stored<string>('zoneIsOff', { in: 'local', until: 'removed' })
const named = (zone: number) => `GMT${zone < 0 ? '' : '+'}${zone}`

/**
 * Dates and times are shown in the device's time zone, and a day begins by it. A user of another zone is told so once. One hour
 * is summer time, and 0 may stand for "not set".
 */
export function tellZone(users = 0) {
  const here = -deviceTime().getTimezoneOffset() / 60
  const now = users && Math.abs(here - users) > 1 ? `${here} ${users}` : undefined
  if (now === told.get()) return
  told.set(now)
  if (!now) return
  const text = packText(
    'HomePageAPP',
    'zoneIsOff',
    '设备时区是 {0}，账号是 {1}。日期和时间按设备时区显示，请在系统设置中检查。',
    named(here),
    named(users),
  )
  toast(text, { duration: 10_000 })
}
