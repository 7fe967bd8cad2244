import { dateText, deviceTime } from '@/common'
import { packText } from './packText'

/**
 * Why no server answers a device whose clock has fallen back by years: at that date none has a valid certificate.
 * `index.html` names the day of the build.
 */
export function clockFault() {
  const built = document.querySelector<HTMLMetaElement>('meta[name=built]')?.content ?? ''
  const today = dateText(deviceTime(), 'Y-m-d')
  return today < built
    ? packText('HomePageAPP', 'clockBeforeApp', '设备日期是 {0}，请先在系统设置中校准', today)
    : undefined
}
