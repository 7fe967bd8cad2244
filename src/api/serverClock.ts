import { learnTime, setTimeOffset } from '@/common'
import { send, stored, toast } from '@/platform'
import { updateToday } from '@/store'
import { packText } from './packText'

const minute = 60_000
/** When the device's clock is wrong by more than this (ms), the user is informed once. */
const longestOff = 10 * minute
/**
 * By how much a wrong clock was off, and what it showed then (ms). With these, even the first days that a page asks for
 * are right.
 */
const clockIsOff = stored<{ by: number; at: number }>('clockIsOff', { in: 'local', until: 'removed' })
const lastFault = clockIsOff.get()
// A clock that shows an earlier time than before has been corrected: the stored difference is removed for good.
const isStillOff = !!lastFault && Date.now() >= lastFault.at
if (!isStillOff) clockIsOff.remove()
setTimeOffset(isStillOff ? lastFault.by : 0)
updateToday()

/** Sends a request, and learns the server's time from the answer. */
export async function timed(request: Parameters<typeof send>[0]) {
  const askedAt = Date.now()
  const reply = await send(request)
  const offset = learnTime(reply.headers.get('date'), askedAt)
  if (offset === undefined) return reply
  updateToday()
  const faultBefore = clockIsOff.get()
  const notableOffset = Math.abs(offset) > longestOff ? offset : undefined
  if (notableOffset === faultBefore?.by && !(faultBefore && askedAt - faultBefore.at > minute)) return reply
  clockIsOff.set(notableOffset === undefined ? undefined : { by: notableOffset, at: askedAt })
  const text = packText(
    'HomePageAPP',
    'ClockIsOff',
    '设备时间或时区不准，收银和交班按服务器时间记录。请在系统设置中校准时间。',
  )
  if (notableOffset && !faultBefore) toast(text, { duration: 10_000 })
  return reply
}
