import { afterEach, expect, test, vi } from 'vitest'
import type { Sent } from '#test/backEnd'
import { openPage } from '#test/openPage'
import './PublishAuditPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())

test('unfinished tasks are listed beside the finished ones, and their styles can be audited', async () => {
  const task = (id: number, structName: string) => ({
    id,
    structName,
    skcQty: 12,
    finishSkcQty: 10,
    pictureUrl: [{ id: id * 10, pictureUrl: '', designNo: `SJ-${id}`, isPublished: true, isPassed: '' }],
  })
  const tasks = [[task(1, '短外套'), task(2, '长裙')], [task(3, '衬衫')]]
  page = await openPage('pages/Buyer/publishAudit/publishAudit', {
    replies: {
      'ProductTask/GetSKCList': ({ fields }: Sent) => {
        const data = tasks[Number(fields.IsFinish)]
        return { data, count: data.length }
      },
    },
  })
  await vi.waitFor(() => expect(document.body.textContent).toMatch(/已完成\s*1\s*未完成\s*2/))
  expect([page.text().includes('衬衫'), page.text().includes('短外套')]).toEqual([true, false])
  await page.tap('未完成', '勾选 SJ-1')
  await page.tap('通过 (1)')
  expect(page.stack.top?.route).toBe('pages/Buyer/auditOption/auditOption')
})
