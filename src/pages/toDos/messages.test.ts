import { afterEach, expect, test } from 'vitest'
import { hasPage } from '@/platform'
import { setData } from '@/store'
import { noConnection, officeUser, openPage, refused, storeUser, type Replies } from '#test/openPage'
import './MessageList.vue'
import './MessagePage.vue'
import './ToDoPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

const toDo = {
  id: 7,
  billName: '调拨申请单',
  billNo: 5001,
  ouId: 3,
  auditBillCode: 'DS1',
  senderName: '李敏',
  senderOuName: '华东公司',
  sendTime: '2026-12-24T08:00:00',
  msgContent: '',
}
const list = 'MsgBillconfig/GetBillMsgPageList'
const replies: Replies = { [list]: { items: [toDo], totalCount: 1 }, 'MsgBillconfig/GetMsgInfo': toDo }

test.each([
  ['agency/agency', '3'],
  ['earlyWarning/earlyWarning', '2'],
  ['notice/notice', '4'],
])('the page %s lists messages of its own kind, unread or read', async (route, billTypeId) => {
  page = await openPage(`pages/workTask/${route}`, { replies })
  await page.tap('已读')
  expect(page.sent(list)).toMatchObject([
    { billTypeId, status: '1', groupId: '1', ouId: '3', userId: '101', skipCount: '0' },
    { billTypeId, status: '2' },
  ])
  expect(hasPage('pages/kivoHome/pages/notice/notice')).toBe(true)
})

test.each([
  ['a store user', true, storeUser, ''],
  ['the office', false, officeUser, ''],
  ['the office, where Sys0037 is on,', true, officeUser, '1'],
])('a to-do opens its bill, and %s sees which organisation it is from: %s', async (_case, isShown, user, Sys0037) => {
  const parameters = [{ paraCode: 'Sys0037', paraValue: Sys0037 }]
  page = await openPage('pages/workTask/agencyDetail/agencyDetail?id=7', {
    user,
    replies: { ...replies, 'BasParaConfig/GetParasByCodes': parameters },
  })
  await page.settle()
  expect(page.text()).toMatch(/DS1.*2026\/12\/24 08:00:00.*李敏.*无/)
  expect(page.text().includes('华东公司')).toBe(isShown)
  await page.tap('查看详情')
  expect(page.stack.top?.address).toBe('pages/inv/applicationForAllocation/applicationForAllocationDetail?id=5001')
})

test('the bill of a to-do can be opened from the list, and the to-do then counts as read', async () => {
  page = await openPage('pages/workTask/agency/agency', { replies })
  await page.tap('去处理')
  expect(page.stack.top?.address).toBe('pages/inv/applicationForAllocation/applicationForAllocationDetail?id=5001')
  expect(page.sent('MsgBillconfig/GetMsgInfo')).toMatchObject([{ id: '7' }])
})

test('messages name their kind of bill in the words of the chain’s pack; other names stay', async () => {
  const notice = { ...toDo, id: 8, billName: '元旦营业时间' }
  page = await openPage('pages/workTask/agency/agency', {
    replies: { ...replies, [list]: { items: [toDo, notice], totalCount: 2 } },
  })
  setData({ key: 'ShopToolsLanguage', value: { applicationForAllocation: 'Transfer request' } })
  await page.settle()
  expect(page.text()).toMatch(/Transfer request.*元旦营业时间/)
})

test('a to-do without a bill number in the list looks it up, and never opens a new bill', async () => {
  const { billNo: _billNo, ...row } = toDo
  page = await openPage('pages/workTask/agency/agency', {
    replies: { ...replies, [list]: { items: [row], totalCount: 1 }, 'MsgBillconfig/GetMsgInfo': row },
  })
  await page.tap('去处理')
  expect(page.text()).toContain('没有找到这张单据')
  page.replies['MsgBillconfig/GetMsgInfo'] = toDo
  await page.tap('去处理')
  expect(page.stack.top?.address).toBe('pages/inv/applicationForAllocation/applicationForAllocationDetail?id=5001')
})

test('a message whose bill is gone says so, and leads back', async () => {
  page = await openPage('pages/workTask/earlyWarningDetail/earlyWarningDetail?id=7', {
    replies: { ...replies, 'MsgBillconfig/GetMsgInfo': refused('单据已被处理或删除') },
  })
  expect(page.text()).toContain('单据已被处理或删除 返回')
})

test('without a connection a message can be asked for again', async () => {
  page = await openPage('pages/workTask/earlyWarningDetail/earlyWarningDetail?id=7', {
    replies: { ...replies, 'MsgBillconfig/GetMsgInfo': noConnection() },
  })
  expect(page.text()).toContain('网络连接异常！')
  page.replies['MsgBillconfig/GetMsgInfo'] = {
    ...toDo,
    jumpPath: '没有的单据',
    msgContent: '<p onclick="alert(1)">缺货</p>',
  }
  await page.tap('重试')
  await page.tap('查看详情')
  expect(page.text()).toContain('没有的单据功能正在开发中...')
})
