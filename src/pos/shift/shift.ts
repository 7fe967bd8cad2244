import { call, type Translate } from '@/api'
import { dateText, GetUTCDateDayN, serverTime } from '@/common'
import { dialogs, stored } from '@/platform'
import { login, state, type TillLogin } from '@/store'
import { maySell } from '../counter/mayEnterGoods'
import { lastTaking, noteTaking } from '../sale/lastTaking'
import { till } from '../sale/sale'
import { loadRights } from './start'

const today = () => serverTime().toDateString()
const longestShift = 12 * 3_600_000
/** Nobody pays for so long (ms) at night: the shop was closed. In a night shift somebody does. */
const closed = 6 * 3_600_000

/** When the till's shift began. */
const shiftBegan = () => Date.parse(String(state.posLogin?.shiftBegan ?? state.posLogin?.signedInOn ?? today()))
const isOver = () => {
  const now = serverTime().getTime()
  const isYesterday = new Date(shiftBegan()).toDateString() !== today()
  return now - shiftBegan() >= longestShift || (isYesterday && now - lastSold() >= closed)
}
/** This counter was at work in its shift then, and its takings since are nobody's. */
const lastSold = () => Math.max(shiftBegan(), lastTaking.get() ?? 0)

/**
 * The device's last shift. It outlives its user's sign-in: whoever opens the till next is asked for the handover of what it took.
 */
const lastShift = stored<TillLogin>('lastShift', { in: 'large', until: 'removed' })
function keepShift(record: TillLogin) {
  login(record)
  lastShift.set(record)
}
/** Goes on with the shift that a user of the same shop has left by signing out. Nobody sells in it unasked. */
function takeUpShift(shopID: TillLogin['shopID']) {
  const last = lastShift.get()
  if (!state.posLogin && last?.shopID === shopID) login({ ...last, signedInOn: undefined, cashierHasLeft: true })
}

/**
 * Signs the till in, and notes the day: cashier and shift are those of one day. A night shift goes on after midnight.
 * Whoever goes on in a shift that was handed over has takings for another handover.
 */
export function signInTill(record: TillLogin) {
  const { shopID, shiftsId, shiftBegan: began, signedInOn } = state.posLogin ?? {}
  const goesOn = shopID === record.shopID && shiftsId === record.shiftsId && !!began && !isOver()
  keepShift({
    ...record,
    signedInOn: today(),
    shiftBegan: goesOn ? began : serverTime().toISOString(),
    cashierHasLeft: undefined,
  })
  if (!signedInOn) noteTaking()
}

/** The day on which the till's shift began. */
export const shiftDay = () => new Date(shiftBegan())
/** Cashier and shift are those of the day on which the till was signed in, until their handover. */
export const asksWhoSells = () => !!state.posLogin && state.posLogin.signedInOn !== today()
/** The shift was left by a user who has signed out of the app: it waits for its handover, and nobody sells for its cashier. */
export const cashierHasLeft = () => !!state.posLogin?.cashierHasLeft
/** The till's shift is handed over: whoever sells next may be of another one, whose takings these are. */
export function leaveShift() {
  keepShift({ ...state.posLogin, shiftBegan: shiftDay().toISOString(), signedInOn: undefined })
}

/** A handover as lists have it. */
interface Row {
  id: number
  billCode: string
  cashierName: string
  saleDate: string
}

/** So many days back a shift's takings can still be handed over. */
const daysBack = 31

/**
 * The latest handovers of the till's own shift, whichever counter of the shop has made them, or the one with a number.
 * A shift is handed over a few times a day at most.
 */
export async function handoversOfShift(billCode = '') {
  const { ouId, shopId, shopName, shiftId } = till()
  const { items } = await call.post<{ items: Row[] | null }>('retailPort', 'SdPosShiftHandover/GetAll', {
    ouId: [ouId],
    ouName: String(state.posLogin?.organizationName ?? ''),
    shopId: [shopId],
    shopName,
    RouteName: 'logqueryReport',
    MaxResultCount: 100,
    SkipCount: 0,
    sorting: '',
    customer: '',
    saleStartTIme: GetUTCDateDayN(-daysBack),
    saleEndTIme: GetUTCDateDayN(0, 'end'),
    billCode,
    manualCode: '',
    classCode: [],
    classIds: shiftId ? [shiftId] : [],
  })
  return items ?? []
}
const endOf = ({ saleDate }: Pick<Row, 'saleDate'>) => Date.parse(saleDate)
/** The handover that has all takings of this counter's shift. What it took later belongs to another one. */
export const ofThisShift = <R extends Pick<Row, 'saleDate'>>(handovers: R[]) =>
  handovers.find((handover) => endOf(handover) >= lastSold())

/**
 * From when on takings are nobody's yet: where the shift's last handover ended, so that what is sold behind it is in the
 * next, but never before the day on which the shift began. So a service that reads only the day answers the right one.
 */
export const takenSince = (handovers: Pick<Row, 'saleDate'>[] = []) =>
  new Date(Math.max(shiftDay().setHours(0, 0, 0, 0), ...handovers.map(endOf)))

/** Whether the last shift still has to be handed over: after the next sign-in nobody would account for its takings. */
async function waitsForHandover({ shopID, shiftsId }: TillLogin) {
  const last = state.posLogin
  if (!last?.shiftBegan || !(isOver() || (shopID === last.shopID && shiftsId !== last.shiftsId))) return false
  // Rights come with the till, which may not have been open since the app began.
  if (!state.POSButtonPermission) await loadRights()
  return maySell('SdPosShiftHandover') && !ofThisShift(await handoversOfShift())
}

/** Asks whether the till's shift is to be handed over before the next one begins. */
export async function handsOverFirst(t: Translate, next: TillLogin = state.posLogin ?? {}) {
  takeUpShift(next.shopID)
  if (!(await waitsForHandover(next).catch(() => false))) return false
  const shift = `${dateText(shiftDay(), 'Y-m-d')} ${String(state.posLogin?.shiftsName ?? '')}`
  return dialogs.confirm({
    content: t('shiftNotHandedOver', '{0} 还没有交班，先交班吗？', shift),
    confirmText: t('handOverFirst', '去交班'),
    cancelText: t('noHandover', '不交班'),
  })
}
export const handoverPage = '/pages/mobilePOS/POSCashier/SdPosShiftHandover/SdPosShiftHandover'
