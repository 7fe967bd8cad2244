import { dateText, serverTime } from '@/common'
import { device } from '@/platform'
import { reachesKitchens } from '@/pos/counter'
import { counterFoodInfo, type CounterFoodInfo } from '@/pos/stock'

/** Whether guests can order now. Hours past midnight end at an earlier time than they begin. */
function isOpen({ businessStatus, startTime, endTime }: CounterFoodInfo) {
  const [now, start, end] = [serverTime(), startTime ?? '', endTime ?? ''].map((moment) => dateText(moment, 'H:i:s'))
  const isInHours = start <= end ? start <= now && now <= end : start <= now || now <= end
  return businessStatus === 1 && isInHours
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
