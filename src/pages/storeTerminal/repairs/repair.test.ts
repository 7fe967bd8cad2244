import { afterEach, expect, test, vi } from 'vitest'
import { openPage, storeUser, type Replies } from '#test/openPage'
import './RepairPage.vue'

const address = 'pages/StoreTerminal/PropsAndMaterials/repairOrder/repairOrderDetail'
const repair = {
  ouId: 3,
  shopId: 11,
  shopName: '人民路店',
  employeePhone: '138',
  repairDate: '2026-12-24',
  problemDescription: '底座松动',
  attachList: [{ id: 0, fileName: '现场.jpg', fileUrl: 'a.jpg' }],
  status: 1,
}
const replies: Replies = {
  'ModuleManagement/GetButtonPermission': { Create: true, Update: true, Send: true },
  'StRepairOrder/GetAll': { items: [], totalCount: 0 },
  'StRepairOrder/UpdateStatus': null,
}

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())
const open = async (query: string, more: Replies, kept = {}) =>
  void (page = await openPage(address + query, { user: storeUser, storage: kept, replies: { ...replies, ...more } }))

test('a report whose page closed while saving is restored with its photos, and created only once', async () => {
  const typed = { record: { ...repair, id: 0, status: 0 }, shown: {}, together: [], draft: 'x' }
  await open(
    '',
    {
      'StRepairOrder/GetAll': { items: [{ id: 9 }], totalCount: 1 },
      'StRepairOrder/Get': { ...repair, id: 9 },
      'StRepairOrder/UpdateOrder': { data: { id: 9 } },
    },
    {
      windowName: 'own',
      [`typed:${address}`]: { held: typed, window: 'own', at: Date.now() },
      'attempt:record:x': { note: { record: typed.record, others: [] }, at: Date.now() },
    },
  )
  expect(page.text()).not.toContain('选择店铺')
  page.find('现场.jpg')
  await page.tap('保存并提交')
  expect(page.sent('StRepairOrder/GetAll')[0]).toMatchObject({
    routeName: 'RepairBill',
    shopIds: [11],
    employeeIds: [],
  })
  expect(page.sent('StRepairOrder/CreateOrder')).toEqual([])
  expect(page.sent('StRepairOrder/UpdateStatus')).toMatchObject([{ id: '9' }])
})

test("a colleague's changes to a report are shown before it is sent", async () => {
  await open('?id=9', { 'StRepairOrder/Get': { ...repair, id: 9 } })
  page.replies['StRepairOrder/Get'] = { ...repair, id: 9, problemDescription: '灯不亮' }
  await page.tap('保存并提交')
  expect(page.text()).toContain('问题描述 底座松动 → 灯不亮')
  expect(page.sent('StRepairOrder/UpdateStatus')).toEqual([])
})

test("a reviewer's refusal is removed from an unchanged report before it is sent again", async () => {
  let stored = { ...repair, id: 9, status: 12, checkOpinion: '请补充裂缝的近照' }
  await open('?id=9', {
    'StRepairOrder/Get': () => stored,
    'StRepairOrder/UpdateOrder': ({ fields }: { fields: typeof stored }) => {
      stored = fields
      return { data: { id: 9 } }
    },
  })
  await page.tap('保存并提交')
  expect([stored.checkOpinion, page.sent('StRepairOrder/UpdateStatus').length]).toEqual(['', 1])
})

test('a user who may not submit a report can save it, and is told that it was not submitted', async () => {
  await open('?id=9', {
    'ModuleManagement/GetButtonPermission': { Create: true, Update: true },
    'StRepairOrder/Get': { ...repair, id: 9 },
    'StRepairOrder/UpdateOrder': { data: { id: 9 } },
  })
  await page.type('问题描述', '灯不亮')
  await page.tap('保存并提交')
  expect([page.sent('StRepairOrder/UpdateOrder').length, page.sent('StRepairOrder/UpdateStatus')]).toEqual([1, []])
  expect(page.text()).toContain('没有提交')
})

test('a report that a colleague has sent meanwhile is not changed, and shows what was typed', async () => {
  await open('?id=9', { 'StRepairOrder/Get': { ...repair, id: 9 } })
  await page.type('问题描述', '灯不亮')
  page.replies['StRepairOrder/Get'] = { ...repair, id: 9, status: 3 }
  await page.tap('保存并提交')
  expect(page.sent('StRepairOrder/UpdateOrder')).toEqual([])
  expect(page.text()).toContain('您填写的，没有保存 问题描述 底座松动 → 灯不亮')
  expect(page.text()).not.toContain('保存并提交')
})

test('however many props a shop has, each can be found', async () => {
  await open('?id=9', {
    'StRepairOrder/Get': { ...repair, id: 9 },
    'CategoryManagement/SearchTree': [{ childNodes: [{ id: 62 }] }],
    'SkuManagement/GetProductDetail': { items: [{ id: 1, productName: '射灯' }], totalCount: 41 },
  })
  await page.tap('报修道具')
  await vi.waitFor(() => page.find('射灯'))
  expect(page.sent('SkuManagement/GetProductDetail')[0]).toMatchObject({
    categoryId: [62],
    SearchKey: '',
    SkipCount: 0,
    MaxResultCount: 40,
  })
})
