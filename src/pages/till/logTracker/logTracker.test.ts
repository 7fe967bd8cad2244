import { afterEach, expect, test, vi } from 'vitest'
import { logger } from '@/pos/counter'
import { openPage } from '../../../../tests/support/openPage'
import { formatDuration } from './formatDuration'
import './LogTrackerPage.vue'

let page: Awaited<ReturnType<typeof openPage>> | undefined
afterEach(() => {
  page?.close()
  page = undefined
  logger.clear()
})

test.each([
  [undefined, '-'],
  [0, '-'],
  [999, '999ms'],
  [1500, '1.5s'],
  [90_000, '1.5min'],
])('%s ms read as %s', (ms, text) => expect(formatDuration(ms)).toBe(text))

test('a trace is seen while it runs, copied whole, and cleared only after a question', async () => {
  const writeText = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue()
  page = await openPage('/pages/mobilePOS/logTracker/logTracker')
  expect(page.text()).toContain('暂无日志')
  const id = logger.begin('收款', { amount: 8 })
  await page.settle()
  expect(page.text()).toContain('进行中')
  logger.step(id, '现金')
  logger.end(id)
  await page.settle()
  expect(page.text()).toContain('已完成')
  await page.tap('复制全部')
  expect(JSON.parse(writeText.mock.calls[0][0])).toMatchObject([{ id, tag: '收款', status: 'completed' }])
  await page.tap('清空', '取消')
  expect(logger.getLogs()).toHaveLength(1)
  await page.tap('清空')
  await page.tap('清空')
  expect(page.text()).toContain('暂无日志')
})
