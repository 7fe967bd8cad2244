import { call } from '@/api'
import { GetUTCDateStr } from '@/common'
import { login, state } from '@/store'
import { till } from '../sale/sale'

const today = () => new Date().toDateString()
const day = 24 * 3_600_000
const longestShift = day / 2

/** When the till's shift began. */
const shiftBegan = () => Date.parse(String(state.posLogin?.shiftBegan ?? state.posLogin?.signedInOn ?? today()))
const isOver = () => Date.now() - shiftBegan() >= longestShift

/** Signs the till in, and notes the day: cashier and shift are those of one day. A night shift goes on after midnight. */
export function signInTill(record: Record<string, unknown>) {
  const { shopID, shiftsId, shiftBegan: began } = state.posLogin ?? {}
  const goesOn = shopID === record.shopID && shiftsId === record.shiftsId && !!began && !isOver()
  login({ ...record, signedInOn: today(), shiftBegan: goesOn ? began : new Date().toISOString() })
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

/** The handovers of the till's own shift since the day on which it began, or the one with a number. */
export async function handoversOfShift(billCode = '') {
  const { ouId, shopId, shopName, shiftId } = till()
  const { items } = await call.post<{ items: Row[] | null }>('retailPort', 'SdPosShiftHandover/GetAll', {
    ouId: [ouId],
    ouName: String(state.posLogin?.organizationName ?? ''),
    shopId: [shopId],
    shopName,
    RouteName: 'logqueryReport',
    MaxResultCount: 20,
    SkipCount: 0,
    sorting: '',
    customer: '',
    saleStartTIme: GetUTCDateStr(shiftDay(), 'start'),
    saleEndTIme: GetUTCDateStr(new Date(), 'end'),
    billCode,
    manualCode: '',
    classCode: [],
    classIds: shiftId ? [shiftId] : [],
  })
  return items ?? []
}
const isOfLastNight = ({ saleDate }: Pick<Row, 'saleDate'>) => Date.parse(saleDate) < shiftBegan()
export const ofThisShift = <R extends Pick<Row, 'saleDate'>>(handovers: R[]) =>
  handovers.find((handover) => !isOfLastNight(handover))

/**
 * From when on the shift's takings are asked for: its whole day, but not what the night before has handed over. One
 * question reaches 24 hours, so past midnight it begins later.
 */
export function takenSince(handovers: Pick<Row, 'saleDate'>[] = []) {
  const reaches = Math.min(Date.now(), shiftBegan() + day) - day
  return new Date(
    Math.max(
      shiftDay().setHours(0, 0, 0, 0),
      reaches,
      ...handovers.filter(isOfLastNight).map(({ saleDate }) => Date.parse(saleDate)),
    ),
  )
}

/** A shift that has ended without a handover: whoever signs in for the next one would leave its takings to nobody. */
export const waitsForHandover = async () =>
  !!state.posLogin?.shiftBegan && isOver() && !ofThisShift(await handoversOfShift())
