import { deviceTime } from '@/common'
import { stored, toast } from '@/platform'
import { packText } from './packText'

/** The two time zones that the last message has named. */
const toldZones = stored<string>('zoneIsOff', { in: 'local', until: 'removed' })
const zoneName = (zone: number) => `GMT${zone < 0 ? '' : '+'}${zone}`

/**
 * Dates and times are shown in the device's time zone, and a day begins by it. A user of another zone is told so once. One hour
 * is summer time, and 0 may stand for "not set".
 */
export function tellZone(userZone = 0) {
  const deviceZone = -deviceTime().getTimezoneOffset() / 60
  const differingZones = userZone && Math.abs(deviceZone - userZone) > 1 ? `${deviceZone} ${userZone}` : undefined
  if (differingZones === toldZones.get()) return
  toldZones.set(differingZones)
  if (!differingZones) return
  const text = packText(
    'HomePageAPP',
    'zoneIsOff',
    '设备时区是 {0}，账号是 {1}。日期和时间按设备时区显示，请在系统设置中检查。',
    zoneName(deviceZone),
    zoneName(userZone),
  )
  toast(text, { duration: 10_000 })
}
