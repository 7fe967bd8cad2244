import { expect, test } from 'vitest'
import { openPage } from '#test/openPage'
import './NoticePage.vue'

test('a message that is gone says so, and isn’t marked as read', async () => {
  const page = await openPage('pages/smartMachine/messageCenter/msgCenterDetail?id=9', {
    replies: { 'MsgBillconfig/GetMsgInfo': null },
  })
  await page.settle()
  expect(page.text()).toContain('记录不存在或已被删除')
  expect(page.sent('MsgBillconfig/SetMoreMsgBillInfoStatus')).toEqual([])
  page.close()
})
