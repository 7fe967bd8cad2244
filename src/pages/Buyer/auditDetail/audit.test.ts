/*
 * Opens the audit detail page against canned replies and checks which deeds it offers and when a
 * pass is really sent. Both tests share one page variable, which is closed after each test.
 */
import { afterEach, expect, test } from 'vitest'
import { openPage } from '#test/openPage'
import './AuditPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

/**
 * The base reply for both requests; tests spread it and override only what they vary.
 */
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

// The last column is what the page may do: true shows 不通过, false shows 反审核, undefined shows
// neither.
test.each([
  ['publishAudit', {}, true],
  ['publishAudit', { audit: { isPass: true } }, false],
  ['lastAudit', { lastAudit: { isPass: false } }, false],
  ['employeeScheduleDetail', {}, undefined],
])('%s offers what its style still needs', async (url, said, mayDecide) => {
  page = await openPage(`pages/Buyer/auditDetail/auditDetail?id=8&url=${url}`, {
    replies: { 'ProductTask/GetSkcById': style, 'ProductTask/GetLastAuditById': { ...style, ...said } },
  })
  await page.settle()
  const deeds = ['不通过', '反审核'].map((deed) => page.text().includes(deed))
  // An undefined row equals neither true nor false, so it expects [false, false].
  expect(deeds).toEqual([mayDecide === true, mayDecide === false])
})

test('what nobody has read of a style does not pass: its pictures, its colour', async () => {
  page = await openPage('pages/Buyer/auditDetail/auditDetail?id=8&url=publishAudit', {
    replies: { 'ProductTask/GetSkcById': style, 'ProductTask/GetLastAuditById': style, 'ProductTask/SkcAudit': null },
  })
  await page.settle()
  // Swapped after the page has loaded, so the style differs from what the user saw when he taps.
  page.replies['ProductTask/GetSkcById'] = {
    ...style,
    colorName: '墨绿',
    pictureUrl: [{ id: 2, skcId: 8, pictureUrl: 'b.jpg' }],
  }
  await page.tap('通过', '确定')
  expect(page.text()).toMatch(/款图 已修改\s+颜色 孔雀蓝 → 墨绿/)
  await page.tap('先看一看')
  // Backing out of the warning must send nothing; only 仍然审核 lets the request go, once.
  expect(page.sent('ProductTask/SkcAudit')).toEqual([])
  await page.tap('通过', '确定', '仍然审核')
  expect(page.sent('ProductTask/SkcAudit')).toHaveLength(1)
})
