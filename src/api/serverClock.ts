import { learnTime, recallTime } from '@/common'
import { send, stored, toast } from '@/platform'
import { packText } from './packText'

/** When the device's clock is wrong by more than this (ms), the user is informed once. */
const longestOff = 10 * 60_000
/** By how much a wrong clock was off: the days that a page asks for first are right as well. */
const clockIsOff = stored<number>('clockIsOff', { in: 'local', until: 'removed' })
recallTime(Number(clockIsOff.get() ?? 0))

/** Sends a request, and learns the server's time from the answer. */
export async function timed(request: Parameters<typeof send>[0]) {
  const askedAt = Date.now()
  const reply = await send(request)
  const off = learnTime(reply.headers.get('date'), askedAt)
  const [before, now] = [clockIsOff.get(), Math.abs(off ?? 0) > longestOff ? off : undefined]
  if (off === undefined || now === before) return reply
  clockIsOff.set(now)
  const text = packText(
    'HomePageAPP',
    'ClockIsOff',
    '设备时间不准，收银和交班按服务器时间记录。请在系统设置中校准时间。',
  )
  if (now && !before) toast(text, { duration: 10_000 })
  return reply
}
