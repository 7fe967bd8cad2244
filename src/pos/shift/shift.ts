import { shallowRef } from 'vue'
import { call } from '@/api'
import { GetUTCDateDayN, GetUTCDateStr, readDate, serverTime } from '@/common'
import { device, stored } from '@/platform'
import { login, state, type TillLogin } from '@/store'
import { maySell } from '../counter/mayEnterGoods'
import { clearSale } from '../members/clearSale'
import { mustBeFinished } from '../sale/checkout'
import { hasUnfinishedWork } from '../sale/storedForShop'
import { closeDays, endOfDay, openDay, openDays, type OpenDay } from '../sale/openDays'
import { cart, till } from '../sale/sale'
import { loadRights } from './start'

const today = () => serverTime().toDateString()

/** Set once anybody has handed over on this device. */
const hasHandedOver = stored<true>('hasHandedOver', { in: 'large', until: 'removed' })
/** Whether this user is reminded to hand over. If the chain has no right for that, somebody must have done so on this device. */
const handsOver = () =>
  maySell('SdPosShiftHandover') && !!(state.POSButtonPermission?.SdPosShiftHandover || hasHandedOver.get())

/** The shop of the device's last till, whoever was signed in. */
const lastShop = stored<{ id: number; name: string }>('tillShop', { in: 'large', until: 'removed' })

/** The last shift of this device that was handed over, and its day. */
const lastHandover = stored<string>('lastHandover', { in: 'large', until: 'removed' })
function nameOf(login: TillLogin, day = today()) {
  const { shopId, shiftId } = till(login)
  return [shopId, shiftId, day].join(':')
}
/** Whether this shift was handed over today, and nobody has signed in to it since. */
export const isHandedOver = (login: TillLogin) => lastHandover.get() === nameOf(login)

/** Whether this shift was handed over, on whatever day, and nobody has signed in to it since. */
export function hasShiftEnded(login: TillLogin) {
  const { shopId, shiftId } = till(login)
  return !!lastHandover.get()?.startsWith([shopId, shiftId, ''].join(':'))
}

/** Signs the till in, and notes the day: cashier and shift are those of one day. */
export function signInTill(record: TillLogin) {
  const { shopId: id, shopName: name } = till(record)
  lastShop.set({ id, name })
  // Another counter has other settings for its receipts.
  if (till(record).counterId !== till().counterId) state.getInfo = null
  if (hasShiftEnded(record)) lastHandover.remove()
  login({ ...record, signedInOn: today() })
}
/** The name of the device's last shop, if it isn't that of the next till, and has something open that only a till there can end. */
export async function unfinishedShopName(next: TillLogin) {
  const { id, name } = lastShop.get() ?? {}
  if (!id || id === till(next).shopId) return undefined
  if (hasUnfinishedWork(id)) return name
  if (!openDays().some(({ login: shift }) => till(shift).shopId === id)) return undefined
  if (!state.POSButtonPermission) await loadRights()
  return handsOver() ? name : undefined
}
/** Cashier and shift are those of the day on which the till was signed in, until their handover. */
export const isSignInOutdated = () => !!state.posLogin && state.posLogin.signedInOn !== today()
/**
 * After a handover the till asks who sells: what is sold from then on may belong to another shift. The last customer's card
 * isn't the next one's; a sale that has begun stays as it is. The `day` is the one that was handed over.
 */
export function leaveShift(day = serverTime().getTime()) {
  hasHandedOver.set(true)
  // If a forgotten day is handed over, today's shift continues, or stays ended.
  if (new Date(day).toDateString() === today()) lastHandover.set(nameOf(state.posLogin ?? {}))
  login({ ...state.posLogin, signedInOn: undefined })
  if (!cart().length && !mustBeFinished()) clearSale()
}

/** A handover as lists have it. */
interface Row {
  id: number
  billCode: string
  cashierName: string
  saleDate: string
}
export const endOfHandover = ({ saleDate }: Pick<Row, 'saleDate'>) => readDate(saleDate).getTime()

/** The handovers of a shift since a day, whichever counter of the shop has made them, or the one with a number. */
export async function handoversSince(
  { login: shift, day }: Pick<OpenDay, 'login' | 'day'>,
  billCode = '',
  options?: { quiet: true },
) {
  const { ouId, ouName, shopId, shopName, shiftId } = till(shift)
  const query = {
    ouId: [ouId],
    ouName,
    shopId: [shopId],
    shopName,
    RouteName: 'logqueryReport',
    MaxResultCount: 999,
    SkipCount: 0,
    sorting: '',
    customer: '',
    saleStartTIme: GetUTCDateStr(day),
    saleEndTIme: GetUTCDateDayN(0, 'end'),
    billCode,
    manualCode: '',
    classCode: [],
    classIds: shiftId ? [shiftId] : [],
  }
  const { items } = await call.post<{ items: Row[] | null }>('retailPort', 'SdPosShiftHandover/GetAll', query, options)
  return items ?? []
}

/** The last handover of a day, among those of its shift. */
export const lastHandoverOf = ({ day }: OpenDay, handovers: Row[]) =>
  handovers
    .filter((one) => endOfHandover(one) >= day && endOfHandover(one) < endOfDay(day))
    .sort((one, other) => endOfHandover(one) - endOfHandover(other))
    .pop()

/** A handover of a day that is over ends with its last second. */
export const lastSecond = (day: number) => endOfDay(day) - 1000
/** Whether a handover has all that this device took on its day. */
export const coversDay = (handover: Pick<Row, 'saleDate'>, { day, last }: OpenDay) =>
  endOfHandover(handover) >= Math.min(last, lastSecond(day))

/**
 * Whether a colleague has handed over at another counter what this device sold in its shift. The user waits for it: without an
 * answer in three seconds the shift goes on.
 */
export async function hasEndedElsewhere(login: TillLogin) {
  // Only a forgotten day was handed over here: today's shift goes on.
  if (!login.signedInOn) return false
  const shiftDay = openDay(login, new Date(login.signedInOn).getTime())
  // A device that was asleep is often awake before its network.
  const isOnline = new Promise((go) => (device.online ? go(true) : addEventListener('online', go, { once: true })))
  const handovers = isOnline.then(() => handoversSince(shiftDay, '', { quiet: true })).catch(() => [])
  const tooLate = new Promise<Row[]>((resolve) => setTimeout(resolve, 3000, []))
  const isOver = (await Promise.race([handovers, tooLate])).some((handover) => coversDay(handover, shiftDay))
  // So that the sign-in page expects somebody else, too.
  if (isOver) lastHandover.set(nameOf(login, login.signedInOn))
  return isOver
}

/** The days of this shop that are over, or whose shift has ended, and that are in no known handover. The oldest comes first. */
export const forgottenDays = shallowRef<OpenDay[]>([])
function overDays() {
  const { shopId, shiftId } = till()
  const now = serverTime().getTime()
  return openDays().filter(({ login: shift, day }) => {
    const its = till(shift)
    return its.shopId === shopId && (its.shiftId !== shiftId || endOfDay(day) <= now)
  })
}

/** Checks which forgotten days were handed over, perhaps at another counter. Without an answer they stay open. */
export async function lookForHandovers() {
  const over = handsOver() ? overDays() : []
  // The user may have changed to another till.
  if (forgottenDays.value.length) forgottenDays.value = over
  const shiftOf = ({ login: shift }: OpenDay) => till(shift).shiftId
  const shifts = [...new Set(over.map(shiftOf))].map((shift) => over.filter((open) => shiftOf(open) === shift))
  await Promise.allSettled(
    shifts.map(async (days) => {
      // The days are sorted, so the first is the oldest.
      const handovers = await handoversSince(days[0])
      closeDays(
        days.filter((open) => {
          const last = lastHandoverOf(open, handovers)
          return last && coversDay(last, open)
        }),
      )
    }),
  )
  forgottenDays.value = over.length ? overDays() : []
}

/** Removes days that are in a handover, or that a user has given up. */
export function endDays(...days: OpenDay[]) {
  closeDays(days)
  forgottenDays.value = forgottenDays.value.length ? overDays() : []
}

export const handoverPage = '/pages/mobilePOS/POSCashier/SdPosShiftHandover/SdPosShiftHandover'
