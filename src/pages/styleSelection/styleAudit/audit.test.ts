import { afterEach, expect, test } from 'vitest'
import { noConnection, openPage } from '#test/openPage'
import './AuditPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

const style = {
  id: 8,
  taskId: 5,
  seq: 0,
  buyerId: 101,
  buyerName: '张文',
  designNo: 'SJ8',
  skcName: '',
  colorId: 77,
  colorName: '孔雀蓝',
  remark: '',
  pictureUrl: [{ id: 1, skcId: 8, pictureUrl: 'a.jpg' }],
  isPublished: true,
  ptagList: [{ ptagId: 11, ptagName: '通勤' }],
}

test.each([
  ['publishAudit&isPassed=', true],
  ['publishAudit&isPassed=False', false],
  ['lastAudit&checkStatus=未通过', false],
  ['lastAudit&checkStatus=审核中', undefined],
  ['employeeScheduleDetail', undefined],
])('the page opened from %s offers only the audit step that its style allows', async (url, mayDecide) => {
  page = await openPage(`pages/Buyer/auditDetail/auditDetail?id=8&url=${url}`, {
    // The record's own fields about audits aren't read, because their names aren't known.
    replies: { 'ProductTask/GetSkcById': { ...style, audit: {} }, 'ProductTask/GetLastAuditById': style },
  })
  await page.settle()
  const actions = ['不通过', '反审核'].map((action) => page.text().includes(action))
  expect(actions).toEqual([mayDecide === true, mayDecide === false])
})

test("a style's new pictures and colour are shown to the auditor before it is approved", async () => {
  page = await openPage('pages/Buyer/auditDetail/auditDetail?id=8&url=publishAudit', {
    replies: { 'ProductTask/GetSkcById': style, 'ProductTask/GetLastAuditById': style, 'ProductTask/SkcAudit': null },
  })
  await page.settle()
  page.replies['ProductTask/GetSkcById'] = {
    ...style,
    colorName: '墨绿',
    pictureUrl: [{ id: 2, skcId: 8, pictureUrl: 'b.jpg' }],
  }
  await page.tap('通过', '确定')
  expect(page.text()).toMatch(/款图 已修改\s+颜色 孔雀蓝 → 墨绿/)
  await page.tap('先看一看')
  expect(page.sent('ProductTask/SkcAudit')).toEqual([])
  await page.tap('通过', '确定', '仍然审核')
  expect(page.sent('ProductTask/SkcAudit')).toHaveLength(1)
})

test('an audit without an answer is sent only once, and the user is referred to the list', async () => {
  page = await openPage('pages/Buyer/auditDetail/auditDetail?id=8&url=publishAudit', {
    replies: { 'ProductTask/GetSkcById': style, 'ProductTask/SkcAudit': noConnection() },
  })
  await page.settle()
  await page.tap('通过', '确定')
  expect(page.text()).toContain('请在列表中查看')
  expect(page.sent('ProductTask/SkcAudit')).toHaveLength(1)
})
