import { serverTime } from '@/common'
import { stored } from '@/platform'
import { state, type TillLogin } from '@/store'
import { till } from './sale'

/** A day on which a shift has taken money, or gave some back. */
export interface OpenDay {
  /** Where and as whom the till was signed in. */
  login: TillLogin
  /** When the day began (ms). */
  day: number
  /** When this device last took money on that day (ms). */
  last: number
}

/** The days on which this device took money. Each stays until it is in a handover, or a user gives it up. */
const storedDays = stored<OpenDay[]>('openDays', { in: 'large', until: 'removed' })
/** Some chains never hand over: then the oldest days are dropped. */
const daysKept = 31

const startOfDay = (moment: number) => new Date(moment).setHours(0, 0, 0, 0)
/** When the next day begins. */
export const endOfDay = (day: number) => {
  const date = new Date(day)
  return date.setDate(date.getDate() + 1)
}

/** What earlier versions kept: the device's last shift, and when it last took money. */
const lastShift = stored<TillLogin & { shiftBegan?: string }>('lastShift', { in: 'large', until: 'removed' })
const lastTaking = stored<number>('lastTaking', { in: 'large', until: 'removed' })
/** The days of that shift. There are none if it was handed over: its sign-in had no date any more. */
function daysOfLastShift(): OpenDay[] {
  const [login, lastTakingAt = 0] = [lastShift.take(), lastTaking.take()]
  const shiftBegan = Date.parse(login?.shiftBegan ?? '')
  if (!login?.signedInOn || !(lastTakingAt >= shiftBegan)) return []
  const days = new Set([shiftBegan, lastTakingAt].map(startOfDay))
  return [...days].map((day) => ({ login, day, last: Math.min(lastTakingAt, endOfDay(day) - 1) }))
}

export function openDays() {
  const days = storedDays.get()
  if (!days) storedDays.set(daysOfLastShift())
  return days ?? storedDays.get()!
}

const isSame = (one: OpenDay, other: OpenDay) => {
  const [place, otherPlace] = [till(one.login), till(other.login)]
  return one.day === other.day && place.shopId === otherPlace.shopId && place.shiftId === otherPlace.shiftId
}
/** A day of a shift, as this device knows it: by default the one on which the till sells. */
export function openDay(login: TillLogin = state.posLogin ?? {}, day = startOfDay(serverTime().getTime())): OpenDay {
  const newDay = { login, day, last: 0 }
  return openDays().find((open) => isSame(open, newDay)) ?? newDay
}

/** Removes days that are in a handover, or never will be. */
export const closeDays = (days: OpenDay[]) =>
  storedDays.set(openDays().filter((open) => !days.some((day) => isSame(open, day))))

/** Call it once the back end has the sale. */
export function noteTaking() {
  const today = { ...openDay(), login: state.posLogin ?? {}, last: serverTime().getTime() }
  const oldest = new Date(today.day).setDate(new Date(today.day).getDate() - daysKept)
  storedDays.set([...openDays().filter((open) => open.day >= oldest && !isSame(open, today)), today])
}
