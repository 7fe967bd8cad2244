import { afterEach, expect, test } from 'vitest'
import { noConnection, openPage } from '../../../../tests/support/openPage'
import './AuditLogPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())
const open = async (answer: unknown) =>
  void (page = await openPage('/pages/mobilePOS/auditLog/auditLog?id=7&moduleUrl=shiftPaymentOrder', {
    replies: { 'AuditLog/GetAuditFlowLog': answer as never },
  }))

test("a document's log names who made it and what each reviewer has said", async () => {
  await open([
    { createdTime: '2026-12-23T01:02:03Z', userName: '李敏', checkResult: '创建', useTime: '用时 3 分钟' },
    { createdTime: null, userName: '张文', checkResult: '同意' },
  ])
  expect(page.sent('AuditLog/GetAuditFlowLog')).toMatchObject([{ id: '7', moduleUrl: 'shiftPaymentOrder' }])
  expect(page.text()).toMatch(/创建人【李敏】用时 3 分钟。.*李敏 创建 .*张文 同意/)
})

test('a log that fails to load shows an error, not an empty log', async () => {
  await open(noConnection())
  expect(page.text()).toContain('加载失败')
  page.replies['AuditLog/GetAuditFlowLog'] = []
  await page.tap('重试')
  expect(page.text()).toContain('暂无审核日志')
})
