import { call, type Text } from '@/api'
import { dateText, GetUTCDateStr, readDate } from '@/common'
import { guide } from '@/guider/guide'

/** A customer who has booked the guide's time. */
export interface Booking {
  id: number
  shopId: number
  serviceId: number
  reservationTime: string
  serviceName?: string
  memberName?: string
  mobile?: string
  feedbackInfo?: string
}
/** The time and the customer's name, since the bookings of a day look alike. */
export const bookingLabel = ({ reservationTime, memberName = '' }: Booking) =>
  [dateText(reservationTime, 'H:i'), memberName].join(' ').trim()

export interface BookingPage {
  items: Booking[] | null
  totalCount: number
  reservationStatus1Count: number
  reservationStatus2Count: number
  reservationStatus3Count: number
}
interface DayRecord {
  /** The service's name for the day. */
  dateTimeForMonth: string
  isFull?: boolean
}
export interface Day extends DayRecord {
  date: Date
}
interface Done {
  isSuccess: boolean
  message?: string
}

/** The states of a booking, from 1 on. Their order is assumed; a booking can be moved in all but the second one. */
export const states: Text[] = [
  ['bookingWaits', '待服务'],
  ['Completed', '已完成'],
  ['bookingMissed', '已过期'],
]
const weekdays: Text[] = [
  ['weekday', '周日'],
  ['Monday', '周一'],
  ['Tuesday', '周二'],
  ['Wednesday', '周三'],
  ['Thursday', '周四'],
  ['Friday', '周五'],
  ['Saturday', '周六'],
]
export const weekdayOf = ({ date }: Day) => weekdays[date.getDay()]
export const isSameDay = (one: Date, other: Date) => dateText(one, 'Y-m-d') === dateText(other, 'Y-m-d')

const service = 'GuiderV2ReservationService'
const guideIds = () => ({ employeeId: guide.record.employeeId, groupId: guide.record.groupId })
const guideAndOuIds = () => ({ ...guideIds(), ouId: guide.record.ouId })

/** The days from `start` on, as the service returns them. */
export async function daysFrom(start: Date): Promise<Day[]> {
  const records =
    (await call.post<DayRecord[] | null>('wx', `${service}/SearchIsFullDayForEmployee`, {
      ...guideAndOuIds(),
      dateTimeForMonth: GetUTCDateStr(start, 'start'),
    })) ?? []
  return records.map((record, later) => ({
    ...record,
    date: new Date(start.getFullYear(), start.getMonth(), start.getDate() + later),
  }))
}
export const laterDays = async (): Promise<Day[]> =>
  (
    (await call.post<DayRecord[] | null>('wx', `${service}/SearchChangeEarlierDateForEmployee`, guideAndOuIds())) ?? []
  ).map((record) => ({ ...record, date: new Date(record.dateTimeForMonth) }))

export const bookingsOf = (
  body: { reservationStatus: number; startTime: string; skipCount: number; maxResultCount: number },
  signal?: AbortSignal,
) =>
  call.post<BookingPage>(
    'wx',
    `${service}/SerarchMyReservationRecordForEmployee`,
    { ...guideIds(), ...body },
    { signal },
  )

export const timesQuery = ({ serviceId, shopId }: Booking, ondutyDate: string) => ({
  ...guideAndOuIds(),
  serviceId,
  shopId,
  ondutyDate,
})
export const moveBookingTo = (
  recordId: number,
  ondutyDate: string,
  time: { startDateTime: string; endDateTime: string },
) =>
  call.post<Done>('wx', `${service}/TicketChangesByEmployee`, {
    ...guideAndOuIds(),
    ondutyDate,
    startDateTime: time.startDateTime,
    endDateTime: time.endDateTime,
    recordId,
  })
/** Whether the booking is now at that time of that day. */
export async function isMovedTo(id: number, day: string, { startDateTime }: { startDateTime: string }) {
  const { items } = await bookingsOf({ reservationStatus: 1, startTime: day, skipCount: 0, maxResultCount: 100 })
  const time = readDate(startDateTime).getTime()
  return !!items?.some((booking) => booking.id === id && readDate(booking.reservationTime).getTime() === time)
}
export const feedback = (recordId: number, feedbackInfo: string) =>
  call.post<Done>('wx', `${service}/EmployeeFeedback`, {
    feedbackInfo,
    ...guideIds(),
    employeeName: guide.record.wxName,
    recordId,
  })
export const writeOffBooking = (verificationCode: string) =>
  call.post<Done>('wx', `${service}/ReservationCodeWriteOff`, {
    ...guideIds(),
    employeeName: guide.record.wxName,
    verificationCode,
  })
