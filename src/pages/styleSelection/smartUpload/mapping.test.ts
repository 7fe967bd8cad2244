import { afterEach, expect, test } from 'vitest'
import type { Sent } from '#test/backEnd'
import { openPage } from '#test/openPage'
import { refreshSet } from '@/changes'
import './MappingPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

test('a buyer with only finished tasks sees their number, which is updated after one more', async () => {
  const none = { items: [] }
  let finished = 3
  page = await openPage('pages/Buyer/intelligentMapping/intelligentMapping', {
    replies: {
      'PropertyValueManagement/GetSysProValueByCode': none,
      'ProductTask/GetSKCList': ({ fields }: Sent) => ({ data: [], count: fields.IsFinish ? finished : 0 }),
    },
  })
  await page.settle()
  expect(page.text()).toContain('筛选 未完成 0 已完成 3 没有任务')
  finished = 4
  refreshSet()
  await page.settle()
  expect(page.text()).toContain('筛选 未完成 0 已完成 4 没有任务')
})
