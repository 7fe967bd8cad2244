import { afterEach, expect, test, vi } from 'vitest'
import { updateToday } from '@/store'
import { officeUser, openPage } from '#test/openPage'
import './SmartMachineHome.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

test.each([
  ['rooms alone', [7, 10], false],
  ['shops and rooms', [7, 8, 10], true],
])(
  'a user who serves %s (scopes %s) sees 去首页 only if there is other work',
  async (_case, applyScopeIds, isShown) => {
    const RoomServiceParams = { id: 71, ouName: '西湖宾馆' }
    page = await openPage('pages/smartMachine/smartMachineHome', {
      user: { ...officeUser, applyScopeIds },
      storage: { RoomServiceParams },
      replies: { 'AuvOrder/GetAppHome': null },
    })
    expect(!!document.querySelector('[aria-label="去首页"]')).toBe(isShown)
    if (!isShown) return
    await page.tap('去首页')
    expect(page.stack.pages.map(({ route }) => route)).toEqual(['pages/home/home'])
  },
)

test('the machine home that stays open overnight shows the figures of the new day', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-05-01T22:00') })
  page = await openPage('pages/smartMachine/smartMachineHome', {
    user: officeUser,
    storage: { RoomServiceParams: { id: 71, ouName: '西湖宾馆' } },
    replies: {
      'AuvOrder/GetAppHome': { orderSourceData: [3, 2].map((sourceOrderTotal) => ({ sourceOrderTotal, rate: 0.5 })) },
    },
  })
  vi.setSystemTime(new Date('2026-05-02T08:00'))
  updateToday()
  await page.settle()
  vi.useRealTimers()
  updateToday()
  const days = page.sent('AuvOrder/GetAppHome').map(({ startDate }) => new Date(startDate as string).getDate())
  expect(days.slice(0, 2)).toEqual([1, 2])
  expect(page.text()).toContain('机器人订单 5')
})
