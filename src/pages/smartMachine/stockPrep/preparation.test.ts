import { afterEach, expect, test, vi } from 'vitest'
import { openPage, type Replies } from '#test/openPage'
import { storage } from '#test/storage'
import './PreparationPage.vue'

const header = {
  id: 201,
  billCode: 'BH1',
  status: 0,
  statusName: '待备货',
  outOuId: 71,
  outStockId: 20,
  ouStockName: '中心仓',
  qty: 5,
}
const line = { id: 301, barCode: '69', prodcutName: '棉袜', qty: 5 }
const replies: Replies = {
  'InvStockingListManagement/QueryStockingListMain': header,
  'InvStockingListManagement/UpdateMarst': {},
  'InvStockingListManagement/ConfirmStockingList': {},
  'InvStockingListManagement/QueryStockingListDtl': { items: [line], totalCount: 1 },
  'ModuleManagement/GetButtonPermission': {},
}
const address = '/pages/smartMachine/stockPrep/stockPrepDetail?id=201'
let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

const lines = (...qty: number[]) => ({
  items: qty.map((one, index) => ({ ...line, id: 301 + index, prodcutName: `棉袜${index + 1}`, qty: one })),
  totalCount: qty.length,
})
const dtl = 'InvStockingListManagement/QueryStockingListDtl'

test("a preparation whose lines have changed isn't confirmed unseen, even if its total is the same", async () => {
  page = await openPage(address, { replies: { ...replies, [dtl]: lines(8, 3) } })
  page.replies[dtl] = lines(6, 5)
  await page.tap('确认备货', '确定')
  expect(page.text()).toContain('棉袜1 8 → 6')
  expect(page.sent('InvStockingListManagement/ConfirmStockingList')).toEqual([])
  await page.tap('仍然确认备货')
  expect(page.sent('InvStockingListManagement/ConfirmStockingList')).toHaveLength(1)
})

test('a typed quantity survives a reload, and saving it keeps the warehouse chosen by a colleague', async () => {
  page = await openPage(address, { replies: { ...replies } })
  await page.tap('增加')
  window.dispatchEvent(new Event('pagehide'))
  const names = ['windowName', `typed:${address.slice(1)}`]
  const kept = Object.fromEntries(names.map((name) => [name, storage.get(name)]))
  page.close()
  const now = { ...header, outStockId: 21, ouStockName: '二号仓' }
  page = await openPage(address, {
    storage: kept,
    replies: { ...replies, 'InvStockingListManagement/QueryStockingListMain': now },
  })
  await page.tap('保存')
  expect(page.sent('InvStockingListManagement/UpdateMarst')).toMatchObject([
    { outStockId: 21, dtlList: [{ id: 301, qty: 6, isAdd: true }] },
  ])
})

test.each([[[line]], [{ pagedResultDtoList: { items: [line], totalCount: null } }]])(
  'the lines of a preparation can be changed when the service answers like %j',
  async (answer) => {
    page = await openPage(address, { replies: { ...replies, [dtl]: answer } })
    await page.tap('增加', '保存')
    expect(page.sent('InvStockingListManagement/UpdateMarst')).toMatchObject([{ dtlList: [{ id: 301, qty: 6 }] }])
  },
)

test('保存成功 waits until the bill is loaded again, because before that it seems to have no warehouse', async () => {
  page = await openPage(address, { replies: { ...replies } })
  await page.tap('增加')
  let answer = () => {}
  page.replies['InvStockingListManagement/UpdateMarst'] = () => {
    page.replies[dtl] = () => new Promise((resolve) => (answer = () => resolve(lines(6))))
    return {}
  }
  await page.tap('保存')
  await vi.waitFor(() => expect(page.sent('InvStockingListManagement/UpdateMarst')).toHaveLength(1))
  await page.settle()
  expect(page.text()).not.toContain('保存成功')
  answer()
  await vi.waitFor(() => expect(page.text()).toContain('保存成功'))
})

test('a user without the right to change a preparation can only read it', async () => {
  page = await openPage(address, { replies: { ...replies, 'ModuleManagement/GetButtonPermission': { Update: false } } })
  expect(page.text()).toContain('棉袜')
  expect(page.text()).not.toContain('确认备货')
})

test('a preparation that was confirmed elsewhere is shown as confirmed, and not confirmed again', async () => {
  const main = 'InvStockingListManagement/QueryStockingListMain'
  page = await openPage(address, { replies: { ...replies } })
  page.replies[main] = { ...header, status: 4, statusName: '已备货' }
  await page.tap('确认备货', '确定')
  expect(page.text()).toContain('已经确认')
  await page.tap('确定')
  expect(page.sent('InvStockingListManagement/ConfirmStockingList')).toEqual([])
  expect(page.text()).toContain('已备货')
  expect(page.text()).not.toContain('确认备货')
})

test('a preparation without a total quantity reports no changed total', async () => {
  const { qty: _qty, ...plain } = header
  page = await openPage(address, {
    replies: { ...replies, 'InvStockingListManagement/QueryStockingListMain': { ...plain, qty: null } },
  })
  await page.tap('增加', '保存')
  page.replies[dtl] = lines(6)
  await page.tap('确认备货', '确定')
  expect(page.text()).not.toContain('总数量')
})
