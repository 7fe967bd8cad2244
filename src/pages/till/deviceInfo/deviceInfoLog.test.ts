import { afterEach, expect, test, vi } from 'vitest'
import { deviceInfoLogger } from '@/pos/counter'
import { openPage } from '#test/openPage'
import './DeviceInfoPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
const memory = {
  success: true,
  deviceMemory: { totalMemory: 4096, availMemory: 900, lowMemory: false },
  appMemory: { totalPss: 300, dalvikPss: 100, nativePss: 150, otherPss: 50 },
}
const getMemoryInfo = vi.fn((answer: (info: object) => void) => answer(memory))
afterEach(() => {
  page.close()
  delete window.nativeShell
  deviceInfoLogger.clearRecords()
  deviceInfoLogger.disableLogging()
})

test('memory readings, even failed ones, are kept once recording is on, and can be filtered', async () => {
  window.nativeShell = { plugins: { DeviceInfoModule: { getMemoryInfo } } }
  page = await openPage('/pages/mobilePOS/deviceInfoLog/deviceInfoLog')
  await deviceInfoLogger.invoke()
  expect(deviceInfoLogger.getRecords()).toEqual([])
  await page.tap('日志记录', '读取内存信息')
  expect(page.text()).toContain('设备可用内存:900MB')
  getMemoryInfo.mockImplementationOnce((answer) => answer({ success: false, errMsg: '没有权限' }))
  await deviceInfoLogger.invoke()
  await page.settle()
  await page.tap('自动')
  expect(page.text()).toContain('没有权限')
  expect(page.text()).not.toContain('900MB')
  for (let reading = 0; reading < 50; reading++) await deviceInfoLogger.invoke(true)
  expect(deviceInfoLogger.getRecords()).toHaveLength(50)
  expect(deviceInfoLogger.getRecords().every(({ isManual }) => isManual)).toBe(true)
})
