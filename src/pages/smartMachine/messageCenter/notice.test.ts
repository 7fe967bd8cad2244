import { expect, test } from 'vitest'
import { openPage, type Sent } from '#test/openPage'
import './NoticePage.vue'
import './NoticesPage.vue'

test("a message that no longer exists is reported as missing, and isn't marked as read", async () => {
  const page = await openPage('pages/smartMachine/messageCenter/msgCenterDetail?id=9', {
    replies: { 'MsgBillconfig/GetMsgInfo': null },
  })
  await page.settle()
  expect(page.text()).toContain('记录不存在或已被删除')
  expect(page.sent('MsgBillconfig/SetMoreMsgBillInfoStatus')).toEqual([])
  page.close()
})

test('全部已读 marks only the messages that the user could see, and newer ones stay unread', async () => {
  const notice = (id: number, status: number, day: number) => ({
    ...{ id, status, billNo: `R${id}`, billName: '机器人异常', sendTime: `2026-12-0${day}T10:00:00` },
  })
  const seen = [notice(3, 1, 3), notice(2, 2, 2), notice(1, 1, 1)]
  const page = await openPage('pages/smartMachine/messageCenter/msgCenterList', {
    storage: { RoomServiceParams: { id: 71, ouName: '西湖宾馆' } },
    replies: {
      'MsgBillconfig/GetBillMsgPageList': ({ fields }: Sent) => ({
        items: Number(fields.maxResultCount) > 10 ? [notice(4, 1, 4), ...seen] : seen,
        totalCount: 3,
      }),
      'MsgBillconfig/SetMoreMsgBillInfoStatus': null,
    },
  })
  await page.settle()
  await page.tap('全部已读', '确定已读')
  expect(page.sent('MsgBillconfig/SetMoreMsgBillInfoStatus')).toEqual([
    { billNoList: ['R3', 'R1'], idList: [3, 1], status: 2 },
  ])
  // The bell counts the messages of all days, so it doesn't send `dateType`.
  expect(page.sent('MsgBillconfig/GetBillMsgPageList').filter((question) => 'dateType' in question)).toEqual([])
  page.close()
})
