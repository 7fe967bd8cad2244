import { expect, test, vi } from 'vitest'
import { noConnection, openPage, refused, storeUser, type Replies, type Sent } from '#test/openPage'
import { storage } from '#test/storage'
import './ExpenseForm.vue'
import './ExpenseList.vue'
import './ExpensePage.vue'
import './SettlementPage.vue'

const rights = {
  'ModuleManagement/GetButtonPermission': {
    Send: true,
    Audit: true,
    AntiAudit: true,
    AntiSend: true,
  },
}
const items = {
  items: [
    { id: 701, itemName: '仓库租金' },
    { id: 702, itemName: '电费' },
  ],
}
const month = { ouId: [3], ouName: '示范零售', shopId: [11], shopName: '人民路店', year: '2026', month: 5 }
const address = (id: number) =>
  `pages/financial/shopExpenseApp/shopExpenseAppDetial?params=${encodeURIComponent(JSON.stringify({ id, ...month }))}`
const line = (id: number, expenseItemSubjectId: number, expenseAmount: number) => ({
  id,
  expenseItemSubjectId,
  expenseItemSubjectName: expenseItemSubjectId === 701 ? '仓库租金' : '电费',
  expenseAmount,
})
const open = (id: number, replies: Replies, kept = {}) =>
  openPage(address(id), {
    storage: kept,
    replies: { ...rights, 'BasExpenseItemOuManagement/GetAllData': items, ...replies },
  })

test('an expense bill whose answer was lost is found again, and not created twice', async () => {
  let there: object[] = []
  const page = await open(0, {
    'ShopExpense/Create': () => {
      there = [{ id: 5, status: 0, dtls: [line(1, 701, 3200.5), line(2, 702, 0)], attachments: [] }]
      return noConnection()
    },
    'ShopExpense/GetList': () => ({ items: there, totalCount: there.length }),
    'ShopExpense/Get': () => there[0],
  })
  await page.type('仓库租金', '3200.5')
  await page.tap('保存')
  expect(page.sent('ShopExpense/Create')).toMatchObject([
    {
      id: 0,
      ouId: 3,
      shopId: 11,
      expenseAmount: 3200.5,
      date: '2026-5-01 00:00:00',
      dtls: [
        { expenseItemSubjectId: 701, expenseAmount: 3200.5 },
        { expenseItemSubjectId: 702, expenseAmount: 0 },
      ],
    },
  ])
  expect(page.sent('ShopExpense/GetList')[0]).toMatchObject({ ouIds: [3], shopIds: [11], year: '2026', month: 5 })
  // Nothing is left that could be saved again.
  expect(page.stack.top?.route).toBe('pages/financial/shopExpenseApp/shopExpenseAppList')
  page.close()
})

/** The expenses of a shop, as somebody who works there sees them. */
const openList = (replies: Replies) =>
  openPage('pages/financial/shopExpenseApp/shopExpenseAppList', {
    user: storeUser,
    storage: { CurrentShop: { id: 11, name: '人民路店' } },
    replies: { ...rights, 'BasExpenseItemOuManagement/GetAllData': items, ...replies },
  })

test('expenses that a colleague has entered for the month are shown after going back to the list', async () => {
  let there: object[] = []
  const page = await openList({
    'ShopExpense/GetList': () => ({ items: there, totalCount: there.length }),
    'ShopExpense/Create': refused('已有费用单，请返回后修改'),
  })
  await page.tap('添加费用项')
  await page.type('电费', '60')
  there = [{ id: 5, status: 0, expenseAmount: 80, dtls: [line(2, 702, 80)], attachments: [] }]
  await page.tap('保存')
  expect(page.text()).toContain('已有费用单')
  void page.stack.back()
  await page.settle()
  await page.tap('不保存退出')
  expect(page.text()).toContain('80.00')
  page.close()
})

test('expenses for a month that hasn’t begun can be entered only after a question', async () => {
  vi.setSystemTime(new Date('2027-01-02T10:00+08:00'))
  const page = await openList({ 'ShopExpense/GetList': { items: [], totalCount: 0 } })
  await page.tap('12月', '添加费用项')
  expect(page.text()).toContain('2027年12月还没有到，确定登记？')
  await page.tap('取消', '1月', '添加费用项')
  expect(page.stack.top?.route).toContain('shopExpenseAppDetial')
  vi.useRealTimers()
  page.close()
})

test('an audit asks first if lines have changed since they were shown, even with the same total', async () => {
  let amounts = [100, 50]
  const list = await openPage('pages/financial/shopExpenseApp/shopExpenseAppList', {
    user: storeUser,
    storage: { CurrentShop: { id: 11, name: '人民路店' } },
    replies: {
      ...rights,
      'ShopExpense/GetList': () => {
        const dtls = [line(1, 701, amounts[0]), line(2, 702, amounts[1])]
        return { items: [{ id: 5, status: 1, expenseAmount: 150, dtls, attachments: [] }], totalCount: 1 }
      },
      'ShopExpense/Audit': { succeeded: true },
    },
  })
  await list.settle()
  amounts = [60, 90]
  await list.tap('审核')
  expect(list.text()).toContain('电费 ¥50.00 → ¥90.00')
  await list.tap('先看一看')
  expect(list.sent('ShopExpense/Audit')).toEqual([])
  await list.tap('审核')
  expect(list.sent('ShopExpense/Audit')).toMatchObject([
    { checkTime: expect.stringMatching(/^\d{4}\/\d\d\/\d\dT[\d:]{8}\.000Z$/) },
  ])
  list.close()
})

test('typed expenses survive a reload, and are saved together with a colleague’s changes', async () => {
  let rent = 100
  const replies = {
    'ShopExpense/Get': () => ({ id: 5, status: 0, dtls: [line(1, 701, rent), line(2, 702, 50)], attachments: [] }),
    'ShopExpense/Update': {},
  }
  const before = await open(5, replies)
  await before.type('电费', '60')
  window.dispatchEvent(new Event('pagehide'))
  const names = ['windowName', `typed:${address(5)}`]
  const kept = Object.fromEntries(names.map((name) => [name, storage.get(name)]))
  before.close()
  rent = 200
  const form = await open(5, replies, kept)
  form.find('每项填当月合计')
  await form.tap('保存')
  expect(form.sent('ShopExpense/Update')).toMatchObject([{ expenseAmount: 260, dtls: [{ id: 2 }] }])
  form.close()
})

test('only changed lines are saved, a refusal keeps them, and an audited bill can’t be saved', async () => {
  let status = 0
  const page = await open(5, {
    'ShopExpense/Get': () => ({
      id: 5,
      status,
      dtls: [line(1, 701, 100), line(2, 702, 50)],
      attachments: [{ id: 9, attachmentName: '电费.png', attachmentUrl: 'k', remark: '' }],
    }),
    'ShopExpense/Update': refused('金额不正确'),
  })
  await page.type('电费', '60')
  await page.tap('保存')
  expect(page.text()).toContain('金额不正确')
  expect(page.sent('ShopExpense/Update')).toMatchObject([
    { id: 5, expenseAmount: 160, dtls: [{ id: 2, expenseAmount: 60 }], attachments: [] },
  ])
  status = 4
  await page.tap('保存')
  expect(page.text()).toContain('单据已送审或已审核，不能修改')
  expect(page.text()).not.toContain('每项填当月合计')
  expect(page.sent('ShopExpense/Update')).toHaveLength(1)
  page.close()
})

test('a saved expense is deleted together with its part of the total', async () => {
  let dtls = [line(1, 701, 3200), line(2, 702, 60)]
  const page = await open(5, {
    'ShopExpense/Get': () => ({ id: 5, status: 0, dtls, attachments: [] }),
    'ShopExpense/BatchDtlDelete': () => void (dtls = [dtls[0]]),
    'ShopExpense/Update': {},
  })
  await page.tap('删除 电费', '删除')
  await vi.waitFor(() => expect(page.sent('ShopExpense/Update')).toMatchObject([{ id: 5, expenseAmount: 3200 }]))
  const deletions = page.requests.filter(({ name }) => name === 'ShopExpense/BatchDtlDelete')
  expect(deletions.map(({ body }) => body)).toEqual([[{ id: 2, ouId: 3 }]])
  page.close()
})

test('the costs of the month that is shown are audited, and released again', async () => {
  const settlement = (method: string) => `ScExpenseSettlementMonth/${method}`
  let status = 0
  const pass = (next: number) => () => {
    status = next
    return { succeeded: true }
  }
  const page = await openPage('pages/financial/retailquery/index', {
    user: storeUser,
    storage: { CurrentShop: { id: 11, name: '人民路店' } },
    replies: {
      ...rights,
      [settlement('GetAppMonthData')]: [{ date: '2026', node: [4, 5] }],
      [settlement('GetAppMonthList')]: ({ fields }: Sent) => {
        const id = fields.dateTime === '2026/4/1 00:00:00' ? 54 : 55
        return { shopRegisterAmountDto: [{ id, status, expenseItemName: '电费', amount: id, amortizedAmount: id }] }
      },
      [settlement('Audit')]: pass(4),
      [settlement('AntiAudit')]: pass(0),
    },
  })
  await vi.waitFor(() => expect(page.text()).toContain('55.00'))
  await page.tap('4月')
  await vi.waitFor(() => expect(page.text()).toContain('54.00'))
  for (const [button, step] of Object.entries({ 审核: 'Audit', 反审核: 'AntiAudit' })) {
    await page.tap(button)
    await vi.waitFor(() => expect(page.sent(settlement(step))).toMatchObject([{ id: '54', ouId: 3 }]))
    await page.settle()
  }
  page.close()
})
