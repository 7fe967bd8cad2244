import { afterEach, expect, test, vi } from 'vitest'
import { updateToday } from '@/store'
import { noConnection, openPage, type Replies } from '#test/openPage'
import './RefillPage.vue'
import './RefillsPage.vue'

const machine = {
  id: 5,
  stockId: 50,
  vendorCode: 'V5',
  connStatus: 1,
  slots: [
    { id: 1, skuId: 101, productId: 1, productName: '可乐', stock: 2, maxStock: 8 },
    { id: 2, skuId: 102, productId: 2, productName: '雪碧', stock: 4, maxStock: 4 },
  ],
}
const bills = (...items: object[]) => ({ pagedResultDtoList: { items, totalCount: items.length } })

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

const bringing = (skuId: number, afterwards: () => unknown): Replies => ({
  'AuvVendor/GetAll': { items: [machine], totalCount: 1 },
  'InvStockingListManagement/QueryKC0066Param': { id: 7, stockName: '备货仓' },
  'InvInventoryReportManagement/InvReoprt': {
    invReportBasicDtos: { items: [{ skuId: 101, nowQty: 9 }], totalCount: 1 },
  },
  'ModuleManagement/GetButtonPermission': {},
  'InvMoveInoutManagement/QueryMoveInoutData': bills(),
  'InvMoveInoutManagement/GetDtlResult': bills({ skuId, inQty: 6 }),
  'InvMoveInoutManagement/ConfirmWithdrawalWarehouse': () => {
    page.replies['InvMoveInoutManagement/QueryMoveInoutData'] = afterwards()
    return noConnection()
  },
})
const open = async (replies: Replies, kept = {}) =>
  (page = await openPage('/pages/smartMachine/stockRepl/stockReplDetail', {
    storage: { RoomServiceParams: { id: 71, ouName: '西湖宾馆' }, stockReplDetailData: machine, ...kept },
    replies,
  }))

test.each([
  ['a colleague’s has as many pieces of other goods', 102, false],
  ['its own goods are on it', 101, true],
])('a refill that got no answer is recognised by its goods: %s', async (_case, skuId, isFound) => {
  await open(bringing(skuId, () => bills({ id: 9, outQty: 6 })))
  await page.tap('确认补货（6）', '确定')
  expect(page.text().includes('补货成功')).toBe(isFound)
})

test("quantities that are changed after a refill that got no answer aren't reported as moved", async () => {
  await open(bringing(101, noConnection))
  await page.tap('确认补货（6）', '确定', '减少')
  page.replies['InvMoveInoutManagement/QueryMoveInoutData'] = bills({ id: 9, outQty: 6 })
  await page.tap('确认补货（5）', '确定')
  expect(page.text()).toContain('已经完成')
  await page.tap('确定')
  expect(page.text()).not.toContain('补货成功')
})

test('the next day’s refill is made, although it equals the one whose answer got lost', async () => {
  const goods = [{ skuId: 101, qty: 6 }]
  const note = { ouId: 71, outStockId: 7, inStockId: 50, goods, known: [] }
  await open(bringing(101, noConnection), { 'attempt:refill:5': { note, at: Date.now() - 86_400_000 } })
  page.replies['InvMoveInoutManagement/QueryMoveInoutData'] = bills({ id: 9, outQty: 6 })
  await page.tap('确认补货（6）', '确定')
  expect(page.text()).toContain('已经完成')
  await page.tap('确定')
  expect(page.text()).not.toContain('补货成功')
  page.replies['InvMoveInoutManagement/ConfirmWithdrawalWarehouse'] = 10
  await page.tap('确认补货（6）', '确定')
  expect(page.text()).toContain('补货成功')
  expect(page.sent('InvMoveInoutManagement/ConfirmWithdrawalWarehouse')).toHaveLength(1)
})

test('a machine with a fault can be refilled, and the page warns of the fault', async () => {
  const broken = { ...machine, connStatus: 0 }
  await open({ ...bringing(101, noConnection), 'AuvVendor/GetAll': { items: [broken], totalCount: 1 } })
  page.replies['InvMoveInoutManagement/ConfirmWithdrawalWarehouse'] = 10
  expect(page.text()).toContain('设备异常，请立即检修')
  await page.tap('确认补货（6）', '确定')
  expect(page.text()).toContain('补货成功')
})

test('a refill proposes what two places of the supply have together, also if the service writes quantities as texts', async () => {
  const places = ['3', '1'].map((nowQty) => ({ skuId: 101, nowQty }))
  await open({
    ...bringing(101, noConnection),
    'InvInventoryReportManagement/InvReoprt': { invReportBasicDtos: { items: places, totalCount: 2 } },
  })
  expect(page.text()).toContain('确认补货（4）')
})

test('the refills of the last seven days, left open overnight, include those of the new day', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2027, 0, 20, 22) })
  updateToday()
  page = await openPage('/pages/smartMachine/stockRepl/stockReplList', {
    storage: { RoomServiceParams: { id: 71, ouName: '西湖宾馆' } },
    replies: bringing(101, noConnection),
  })
  vi.setSystemTime(new Date(2027, 0, 21, 5))
  updateToday()
  await page.settle()
  vi.useRealTimers()
  const lastDays = page.sent('InvMoveInoutManagement/QueryMoveInoutData').map(({ outDateEnd }) => outDateEnd as string)
  expect(lastDays.map((day) => new Date(day).getDate())).toEqual([20, 21])
})
