import { afterEach, expect, test } from 'vitest'
import { noConnection, openPage } from '#test/openPage'
import './WorkbenchPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

test('the machines are looked up again when the phone is unlocked', async () => {
  const machines = 'AuvVendor/GetDeviceStatistics'
  page = await openPage('pages/smartMachine/smartMachine', {
    storage: { RoomServiceParams: { id: 71, ouName: '西湖宾馆' } },
    replies: { [machines]: { totalCount: 9, abnormalCount: 0, outOfStockCount: 0 } },
  })
  page.replies[machines] = { totalCount: 9, abnormalCount: 0, outOfStockCount: 3 }
  document.dispatchEvent(new Event('visibilitychange'))
  await page.settle()
  expect(page.text()).toContain('3 缺货')
})

test('machines that couldn’t be loaded are not counted as none', async () => {
  page = await openPage('pages/smartMachine/smartMachine', {
    storage: { RoomServiceParams: { id: 71, ouName: '西湖宾馆' } },
    replies: { 'AuvVendor/GetDeviceStatistics': noConnection() },
  })
  expect(page.text()).toContain('- 缺货')
})
