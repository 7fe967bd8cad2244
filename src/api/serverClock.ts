import { learnTime, recallTime } from '@/common'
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
const last = clockIsOff.get()
// A clock that shows an earlier time than before has been corrected: the stored difference is removed for good.
const isStillOff = !!last && Date.now() >= last.at
if (!isStillOff) clockIsOff.remove()
recallTime(isStillOff ? last.by : 0)
updateToday()

/** Sends a request, and learns the server's time from the answer. */
export async function timed(request: Parameters<typeof send>[0]) {
  const askedAt = Date.now()
  const reply = await send(request)
  const off = learnTime(reply.headers.get('date'), askedAt)
  if (off === undefined) return reply
  updateToday()
  const before = clockIsOff.get()
  const now = Math.abs(off) > longestOff ? off : undefined
  if (now === before?.by && !(before && askedAt - before.at > minute)) return reply
  clockIsOff.set(now === undefined ? undefined : { by: now, at: askedAt })
  const text = packText(
    'HomePageAPP',
    'ClockIsOff',
    '设备时间或时区不准，收银和交班按服务器时间记录。请在系统设置中校准时间。',
  )
  if (now && !before) toast(text, { duration: 10_000 })
  return reply
}
