import { call } from '@/api'
import { GetUTCDateDayN, serverTime } from '@/common'
import { login, state } from '@/store'
import { till } from '../sale/sale'

const today = () => serverTime().toDateString()
const longestShift = 12 * 3_600_000

/** When the till's shift began. */
const shiftBegan = () => Date.parse(String(state.posLogin?.shiftBegan ?? state.posLogin?.signedInOn ?? today()))
const isOver = () => serverTime().getTime() - shiftBegan() >= longestShift

/** Signs the till in, and notes the day: cashier and shift are those of one day. A night shift goes on after midnight. */
export function signInTill(record: Record<string, unknown>) {
  const { shopID, shiftsId, shiftBegan: began } = state.posLogin ?? {}
  const goesOn = shopID === record.shopID && shiftsId === record.shiftsId && !!began && !isOver()
  login({ ...record, signedInOn: today(), shiftBegan: goesOn ? began : serverTime().toISOString() })
}

/** The day on which the till's shift began. */
export const shiftDay = () => new Date(shiftBegan())
export const isOfEarlierDay = () => !!state.posLogin && state.posLogin.signedInOn !== today()

/** A handover as lists have it. */
interface Row {
  id: number
  billCode: string
  cashierName: string
  saleDate: string
}

/** Who didn't hand over within so many days begins anew. */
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
export const ofThisShift = <R extends Pick<Row, 'saleDate'>>(handovers: R[]) =>
  handovers.find((handover) => endOf(handover) >= shiftBegan())

/**
 * From when on takings are nobody's yet: each handover begins where the last one ended, so that what is sold behind it
 * is in the next. The first one has the whole day on which its shift began.
 */
export const takenSince = (handovers: Pick<Row, 'saleDate'>[] = []) =>
  new Date(handovers.length ? Math.max(...handovers.map(endOf)) : shiftDay().setHours(0, 0, 0, 0))

/** A shift that has ended without a handover: whoever signs in for the next one would leave its takings to nobody. */
export const waitsForHandover = async () =>
  !!state.posLogin?.shiftBegan && isOver() && !ofThisShift(await handoversOfShift())
