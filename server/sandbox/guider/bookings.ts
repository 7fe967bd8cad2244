import { dateOf, dayOf, momentOf, startOf } from '../world/clock'
import { refuse, type Request } from '../service'
import type { World } from '../world'
import type { Employee } from '../world/employees'
import { customersOf } from './customers'
import { guideOf } from './guides'

interface Booking {
  id: number
  memberName: string
  mobile: string
  serviceId: number
  serviceName: string
  shopId: number
  /** The day, and the hour in which it begins. */
  day: number
  hour: number
  code: string
  isDone: boolean
  feedbackInfo: string
}
const services = ['形象搭配咨询', '西服量体', '新品试穿']
/** When bookings begin, between ten and six. Each takes an hour. */
const hours = [10, 11, 14, 15, 16, 17]
const startTimeOf = ({ day, hour }: Pick<Booking, 'day' | 'hour'>) => startOf(day) + hour * 3_600_000
/** The app names a day by its midnight in Shanghai. */
const midnightOf = (day: number) => new Date(startOf(day)).toISOString()

/** Four weeks of bookings, some of them in the past, five today. */
function bookingsOf(world: World, guide: Employee): Booking[] {
  const bookingsByGuide = world.keep('bookings', () => new Map<number, Booking[]>())
  const customers = customersOf(world, guide.id).filter(({ id }) => id)
  const today = dayOf(Date.now())
  const days = [0, 0, 0, 0, 0, 1, 1, 2, 4, 7, -1, -1, -3, -6]
  if (!bookingsByGuide.has(guide.id))
    bookingsByGuide.set(
      guide.id,
      customers.length
        ? days.map((offset, index): Booking => ({
            id: guide.id * 100 + index,
            memberName: customers[index % customers.length].name,
            mobile: customers[index % customers.length].mobile,
            serviceId: 1 + (index % 3),
            serviceName: services[index % 3],
            shopId: guide.shopIds[0],
            day: today + offset,
            hour: hours[index % hours.length],
            code: `FW${guide.id}${String(index).padStart(2, '0')}`,
            isDone: offset === -1,
            feedbackInfo: '',
          }))
        : [],
    )
  return bookingsByGuide.get(guide.id)!
}
/** Open bookings from today on, of all guides who have opened their list. */
export const openBookings = (world: World) =>
  [...world.keep('bookings', () => new Map<number, Booking[]>()).values()]
    .flat()
    .filter(({ isDone, day }) => !isDone && day >= dayOf(Date.now()))
/** 1 open, 2 done, 3 missed by the customer. */
const statusOf = (booking: Booking) => (booking.isDone ? 2 : booking.day < dayOf(Date.now()) ? 3 : 1)
const dayAsked = (text: unknown) => (text ? dayOf(momentOf(text)) : dayOf(Date.now()))

function dayRecord(world: World, guide: Employee, day: number) {
  const taken = bookingsOf(world, guide).filter((booking) => booking.day === day).length
  return { dateTimeForMonth: midnightOf(day), isFull: taken >= hours.length, reservationCount: taken }
}

/** The days until the end of next month. */
export function days(request: Request) {
  const guide = guideOf(request)
  const first = dayAsked(request.input.dateTimeForMonth)
  return Array.from({ length: 45 }, (_, index) => dayRecord(request.world, guide, first + index))
}

export function list(request: Request) {
  const { input, world } = request
  const day = dayAsked(input.startTime)
  const all = bookingsOf(world, guideOf(request))
    .filter((booking) => booking.day === day)
    .sort((one, other) => one.hour - other.hour)
  const found = all.filter((booking) => statusOf(booking) === Number(input.reservationStatus))
  const skip = Number(input.skipCount)
  const count = (status: number) => all.filter((booking) => statusOf(booking) === status).length
  return {
    totalCount: found.length,
    reservationStatus1Count: count(1),
    reservationStatus2Count: count(2),
    reservationStatus3Count: count(3),
    items: found
      .slice(skip, skip + Number(input.maxResultCount))
      .map((booking) => ({ ...booking, reservationTime: new Date(startTimeOf(booking)).toISOString() })),
  }
}

/** The days to which a booking can be moved, from tomorrow on. */
export function laterDays(request: Request) {
  const guide = guideOf(request)
  return Array.from({ length: 14 }, (_, index) => dayRecord(request.world, guide, dayOf(Date.now()) + 1 + index))
}

const isFree = (world: World, guide: Employee, day: number, hour: number) =>
  !bookingsOf(world, guide).some((booking) => booking.day === day && booking.hour === hour)
/** The guide's free hours on a day. */
export function times(request: Request) {
  const guide = guideOf(request)
  const day = dayAsked(request.input.ondutyDate)
  return hours.map((hour) => ({
    startDateTime: new Date(startTimeOf({ day, hour })).toISOString(),
    endDateTime: new Date(startTimeOf({ day, hour: hour + 1 })).toISOString(),
    isFull: !isFree(request.world, guide, day, hour),
  }))
}

const findBooking = (request: Request) =>
  bookingsOf(request.world, guideOf(request)).find(({ id }) => id === Number(request.input.recordId)) ??
  refuse('预约不存在')
const failure = (message: string) => ({ isSuccess: false, message })
const success = { isSuccess: true, message: '' }

export function move(request: Request) {
  const booking = findBooking(request)
  const { startDateTime } = request.input
  if (!startDateTime) return failure('请选择时间')
  const moment = momentOf(startDateTime)
  const day = dayOf(moment)
  const hour = Math.round((moment - startOf(day)) / 3_600_000)
  if (statusOf(booking) === 2) return failure('这个预约不能改签')
  if (!isFree(request.world, guideOf(request), day, hour))
    return failure(`${dateOf(day).month}月${dateOf(day).date}日这个时间已被预约`)
  Object.assign(booking, { day, hour })
  return success
}
export function answer(request: Request) {
  const booking = findBooking(request)
  if (!request.input.feedbackInfo) return failure('回复内容必填')
  booking.feedbackInfo = String(request.input.feedbackInfo)
  return success
}
export function writeOff(request: Request) {
  const booking = bookingsOf(request.world, guideOf(request)).find(
    ({ code }) => code === String(request.input.verificationCode).toUpperCase(),
  )
  if (!booking) return failure('预约码不存在')
  if (booking.isDone) return failure('预约码已核销')
  if (booking.day !== dayOf(Date.now()))
    return failure(`预约日期是${dateOf(booking.day).month}月${dateOf(booking.day).date}日`)
  booking.isDone = true
  return success
}
