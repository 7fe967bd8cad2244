import { afterEach, expect, test } from 'vitest'
import { officeUser, openPage } from '#test/openPage'
import './SmartMachineHome.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

test.each([
  ['rooms alone', [7, 10], false],
  ['shops and rooms', [7, 8, 10], true],
])('who serves %s finds back to other work: %s', async (_case, applyScopeIds, isShown) => {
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
})
