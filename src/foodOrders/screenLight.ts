import { dateText } from '@/common'
import { device } from '@/platform'
import { reachesKitchens } from '@/pos/counter'
import { counterFoodInfo, type CounterFoodInfo } from '@/pos/stock'
import { BusinessStatusCheck } from './businessStatus'

/** Whether guests can order. Hours past midnight end before they begin, and the counter is closed in between. */
function isOpen({ businessStatus, startTime, endTime }: CounterFoodInfo) {
  const [start, end] = [startTime, endTime].map((moment) => dateText(moment ?? '', 'H:i:s'))
  if (start <= end) return BusinessStatusCheck({ businessStatus, startTime, endTime }) === 0
  return businessStatus === 1 && BusinessStatusCheck({ businessStatus, startTime: endTime, endTime: startTime }) === 2
}

/** A lit phone would be tapped in a pocket, and a till that was left open would be empty in the morning. */
const isNeeded = () => device.isPad && reachesKitchens() && !!counterFoodInfo.value && isOpen(counterFoodInfo.value)

let light: Promise<WakeLockSentinel | undefined> = Promise.resolve(undefined)

/**
 * Keeps a tablet's screen lit while guests can order, because browsers slow down the timers of a dark page, and the kitchen
 * would get no orders. Has to be called repeatedly, because the browser releases the light whenever the page is hidden.
 */
export function lightScreen(life: AbortSignal) {
  // In turn: a light that is still on its way when the till ends goes out, too.
  light = light
    .then(async (lit) => {
      if (life.aborted || !isNeeded()) return void (await lit?.release())
      return lit?.released === false ? lit : navigator.wakeLock?.request('screen')
    })
    .catch(() => undefined)
}
