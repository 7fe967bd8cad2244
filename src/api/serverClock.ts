import { learnTime } from '@/common'
import { send, stored, toast } from '@/platform'
import { packText } from './packText'

/** When the device's clock is wrong by more than this (ms), the user is informed once. */
const longestOff = 10 * 60_000
const clockIsOff = stored<boolean>('clockIsOff', { in: 'local', until: 'removed' })

/** Sends a request, and learns the server's time from the answer. */
export async function timed(request: Parameters<typeof send>[0]) {
  const askedAt = Date.now()
  const reply = await send(request)
  const off = learnTime(reply.headers.get('date'), askedAt)
  const isOff = off === undefined ? clockIsOff.get() : Math.abs(off) > longestOff || undefined
  if (isOff === clockIsOff.get()) return reply
  clockIsOff.set(isOff)
  const text = packText(
    'HomePageAPP',
    'ClockIsOff',
    '设备时间不准，收银和交班按服务器时间记录。请在系统设置中校准时间。',
  )
  if (isOff) toast(text, { duration: 10_000 })
  return reply
}
