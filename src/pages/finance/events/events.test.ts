import { expect, test, vi } from 'vitest'
import { noConnection, openPage } from '#test/openPage'
import { pageAddress } from '@/platform'
import './EventPage.vue'

test('a sign-up asks first if an activity’s days have changed, and is checked if no answer comes', async () => {
  const event = { id: 1, ouId: 3, tacticId: 11, tacticTypeId: 1, activityName: '冲刺', isSignUp: false }
  const days = { effectiveStart: '2027-01-01', effectiveEnd: '2027-01-31', signUpEffectiveEnd: '2099-12-31' }
  let now = { ...event, ...days }
  const page = await openPage(
    pageAddress('/pages/financial/eventsPlaza/eventsPlazaDetail', { data: { id: 1, ouId: 3, tacticTypeId: 1 } }),
    {
      replies: {
        'ScActivitySquare/GetSquareActivityById': () => now,
        'ScActivitySquare/SignUp': () => {
          now = { ...now, isSignUp: true }
          return noConnection()
        },
      },
    },
  )
  await page.settle()
  now = { ...now, effectiveEnd: '2027-03-31' }
  await page.tap('报名')
  await vi.waitFor(() => expect(page.text()).toContain('2027/01/31 → 2027/01/01 – 2027/03/31'))
  expect(page.sent('ScActivitySquare/SignUp')).toEqual([])
  await page.tap('仍然报名')
  expect(page.text()).toContain('报名成功')
  expect(page.sent('ScActivitySquare/SignUp')).toMatchObject([{ id: 1, ouId: 3, tacticId: 11 }])
  page.close()
})

test('the sign-up button of an activity is disabled once its sign-up has ended', async () => {
  const page = await openPage(
    pageAddress('/pages/financial/eventsPlaza/eventsPlazaDetail', { data: { id: 1, ouId: 3, tacticTypeId: 1 } }),
    { replies: { 'ScActivitySquare/GetSquareActivityById': { id: 1, signUpEffectiveEnd: '2026-01-31' } } },
  )
  await page.settle()
  expect(page.find('已截止')).toHaveProperty('disabled', true)
  page.close()
})
