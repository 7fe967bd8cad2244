import { afterEach, expect, test, vi } from 'vitest'
import { openPage, type Sent } from '#test/openPage'
import { startScanInputs } from '@/scan'
import './BookingsPage.vue'

startScanInputs()

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())

const service = 'GuiderV2ReservationService'
const days = (first: number) => [first, first + 1].map((date) => ({ dateTimeForMonth: `2031-05-${date}T04:00:00Z` }))

const replies = {
  'GuiderV2Login/GetModulesTree': [{ moduleCode: 'guider' }],
  'GuiderV2Login/GetParaByCode': null,
  [`${service}/SearchIsFullDayForEmployee`]: days(10),
}
const storage = { Authorization: 'G', guiderMess: { groupId: 1, ouId: 3, employeeId: 1002, wxName: '李敏' } }

test('choosing another day for a booking clears the chosen time, so a time of that day is needed', async () => {
  const booking = { id: 5, shopId: 11, serviceId: 2, reservationTime: '2031-05-10T02:00:00Z', memberName: '王芳' }
  page = await openPage('/pages/guider/myBooking/myBooking', {
    storage,
    replies: {
      ...replies,
      [`${service}/SearchChangeEarlierDateForEmployee`]: days(20),
      [`${service}/SerarchMyReservationRecordForEmployee`]: {
        items: [booking],
        totalCount: 1,
        reservationStatus1Count: 1,
        reservationStatus2Count: 0,
        reservationStatus3Count: 0,
      },
      [`${service}/SearchTimesOfDayForEmployee`]: ({ fields }: Sent) => [
        {
          startDateTime: String(fields.ondutyDate).replace('T04', 'T06'),
          endDateTime: String(fields.ondutyDate).replace('T04', 'T07'),
        },
      ],
      [`${service}/TicketChangesByEmployee`]: { isSuccess: true },
    },
  })
  const time = () => document.querySelector<HTMLElement>('.sheet .tag-group button')!
  await page.tap('改签')
  expect(page.text()).toContain('改签 · 10:00 王芳')
  time().click()
  await page.settle()
  document.querySelectorAll<HTMLElement>('.sheet .day-strip button')[1].click()
  await page.settle()
  await page.tap('确认改签')
  expect([page.text().includes('请先选择改签时间'), page.sent(`${service}/TicketChangesByEmployee`)]).toEqual([
    true,
    [],
  ])
  time().click()
  await page.settle()
  await page.tap('确认改签')
  expect(page.sent(`${service}/TicketChangesByEmployee`)).toEqual([
    {
      employeeId: 1002,
      groupId: 1,
      ouId: 3,
      ondutyDate: '2031-05-21T04:00:00Z',
      startDateTime: '2031-05-21T06:00:00Z',
      endDateTime: '2031-05-21T07:00:00Z',
      recordId: 5,
    },
  ])
})

test('closing the sheet with a typed answer to a booking asks first', async () => {
  page = await openPage('/pages/guider/myBooking/myBooking', {
    storage,
    replies: {
      ...replies,
      [`${service}/SerarchMyReservationRecordForEmployee`]: {
        items: [{ id: 5, reservationTime: '2031-05-10T02:00:00Z', memberName: '王芳' }],
        totalCount: 1,
      },
    },
  })
  const answer = () => document.querySelector<HTMLTextAreaElement>('.sheet textarea')
  await page.tap('回复')
  expect(page.text()).toContain('回复 · 10:00 王芳')
  answer()!.value = '到店请找李敏'
  answer()!.dispatchEvent(new Event('input', { bubbles: true }))
  await page.settle()
  await page.tap('关闭', '继续编辑')
  expect(answer()?.value).toBe('到店请找李敏')
  await page.tap('关闭', '不保存退出')
  expect(answer()).toBeNull()
  await page.tap('回复', '关闭')
  expect(answer()).toBeNull()
})

test('a second scanned booking code waits until the first one is confirmed', async () => {
  page = await openPage('/pages/guider/myBooking/myBooking', {
    storage,
    replies: {
      ...replies,
      [`${service}/SerarchMyReservationRecordForEmployee`]: { items: [], totalCount: 0 },
      [`${service}/ReservationCodeWriteOff`]: { isSuccess: true },
    },
  })
  for (const code of ['FW1', 'FW2']) {
    window.dispatchEvent(new CustomEvent('NativeScanEvent', { detail: { code } }))
    await page.settle()
  }
  for (const code of ['FW1', 'FW2']) {
    await vi.waitFor(() => page.find(code))
    await page.tap('确认')
  }
  expect(page.sent(`${service}/ReservationCodeWriteOff`)).toMatchObject([
    { verificationCode: 'FW1' },
    { verificationCode: 'FW2' },
  ])
})

test('unlocking the phone shows new bookings, and on the next day those of that day', async () => {
  vi.setSystemTime('2031-05-01T04:00:00Z')
  const booked = `${service}/SerarchMyReservationRecordForEmployee`
  page = await openPage('/pages/guider/myBooking/myBooking', {
    storage,
    replies: { ...replies, [booked]: { items: [], totalCount: 0 } },
  })
  await vi.waitFor(() => expect(page.text()).toContain('没有预约'))
  page.replies[booked] = { items: [{ id: 5, memberName: '王芳' }], totalCount: 1 }
  document.dispatchEvent(new Event('visibilitychange'))
  await vi.waitFor(() => expect(page.text()).toContain('改签'))
  vi.setSystemTime('2031-05-02T04:00:00Z')
  document.dispatchEvent(new Event('visibilitychange'))
  await vi.waitFor(() => expect(page.sent(booked).at(-1)).toMatchObject({ startTime: '2031-05-11T04:00:00Z' }))
  vi.useRealTimers()
})
