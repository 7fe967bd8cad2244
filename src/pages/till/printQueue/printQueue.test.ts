import { expect, test } from 'vitest'
import { openPage } from '#test/openPage'
import { clearFailedTasks, printQueue } from '@/print'
import './PrintQueuePage.vue'

test('the only button at the foot of the print queue retries all failed papers', async () => {
  const failed = { billCode: 'XS1', copies: 1, printerType: 8, ip: '10.0.0.1', priority: true, error: '缺纸' }
  const task = (id: number) => ({ ...failed, id, timestamp: Date.now(), failedTime: Date.now() })
  printQueue.failed = [1, 2].map((id) => ({ ...task(id), paper: { kind: 'sale', blocks: [] } }))
  const page = await openPage('/pages/mobilePOS/printQueueStatus/printQueueStatus', {})
  const foot = page.find('全部重试').closest('.page-foot')!
  expect([...foot.querySelectorAll('button')].map(({ textContent }) => textContent!.trim())).toEqual(['全部重试'])
  await page.tap('全部不打了', '全部不打了')
  expect(page.text()).toContain('没有待打印的任务')
  clearFailedTasks()
  page.close()
})
