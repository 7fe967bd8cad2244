import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { device } from '@/platform'
import { noConnection, officeUser, openPage, refused, storeUser, type Replies } from '#test/openPage'
import { storage } from '#test/storage'

const query = 'InvMovereqManagement/QueryData'
const folder = 'pages/inv/applicationForAllocation'
const rows = [
  {
    id: 57,
    ouId: 3,
    billCode: 'DS57',
    status: 0,
    statusName: '未送审',
    qty: 12,
    outStockName: '中心仓',
    inStockName: '人民路店仓',
  },
]
const CurrentShop = {
  id: 11,
  name: '人民路店',
  code: 'S11',
  stockId: 21,
  stockName: '人民路店仓',
  shopWorkPropertyid: 1,
  customerSupplierId: 511,
}
const usual: Replies = {
  'ModuleManagement/GetButtonPermission': { Create: true, Update: true },
  'BasParaConfig/GetParasByCodes': [],
  [query]: { items: rows, totalCount: 1 },
  'InvMovereqManagement/GetReatilStockInfos': [{ stockId: 20, stockName: '中心仓' }],
  'InvMovereqManagement/Circulation': { id: 91 },
  'HubInvPhysicalManagement/ValidationMonthBalanc': true,
  'PublicManagement/GetSysSD0086': true,
}
let page: Awaited<ReturnType<typeof openPage>>
const open = async (name: string, user = storeUser, replies: Replies = {}) =>
  (page = await openPage(`${folder}/${name}`, { user, storage: { CurrentShop }, replies: { ...usual, ...replies } }))
const last = () => page.sent(query).at(-1)
const parameters = (values: Record<string, string>) => ({
  'BasParaConfig/GetParasByCodes': Object.entries(values).map(([paraCode, paraValue]) => ({ paraCode, paraValue })),
})
beforeEach(() => void (device.isPad = false))
afterEach(() => page.close())

test.each([
  ['', {}, { InStockId: [21], InOuId: [3], OutStockId: [], DefaultStock: 21 }],
  ['', { KC0023: '1' }, { OutStockId: [21], OutOuId: [3], InStockId: [], DefaultStock: 21 }],
  ['?Value=listOfRequirements', {}, { InStockId: [21], InOuId: [3], OutStockId: [20], OutOuId: [3], DefaultStock: 0 }],
  ['?Value=returnInvoice', {}, { OutStockId: [21], OutOuId: [3], InStockId: [], DefaultStock: 0 }],
])('a shop sees its own requests in the list "%s" with the settings %o', async (value, values, expected) => {
  await open(`applicationForAllocationList${value}`, storeUser, parameters(values))
  expect(last()).toMatchObject({
    ...expected,
    Status: [0],
    BusinessStatus: [1],
    Property: 1,
    CustomersupplierId: 511,
    IsSource: false,
  })
})

test('only requests whose goods are not out yet can be filtered by their review status', async () => {
  await open('applicationForAllocationList')
  await page.tap('已生效')
  expect(last()).toMatchObject({ Status: [4], BusinessStatus: [1] })
  await page.tap('全部')
  expect(last()).toMatchObject({ Status: [], BusinessStatus: [] })
  expect(page.text()).not.toContain('已送审')
  await page.tap('未调出')
  expect(last()).toMatchObject({ Status: [0], BusinessStatus: [1] })
})

test.each([
  ['', 'undefined'],
  ['?Value=returnInvoice', 'returnInvoice'],
])('a new request knows the list "%s" that opened it', async (value, from) => {
  await open(`applicationForAllocationList${value}`)
  await page.tap('新增')
  await vi.waitFor(() =>
    expect(page.stack.top?.address).toBe(`${folder}/applicationForAllocationDetail?id=0&from=${from}`),
  )
})

test('a circulated request becomes a transfer, and the lists are loaded again', async () => {
  await open('applicationForAllocationCreat', officeUser)
  expect(last()).toMatchObject({ IsSource: true, Status: [], BusinessStatus: [], OutStockId: [] })
  await page.tap('DS57')
  expect(page.sent('InvMovereqManagement/Circulation')).toEqual([])
  await page.tap('流转')
  expect(page.sent('InvMovereqManagement/Circulation')).toMatchObject([{ id: 57, ouId: 3 }])
  await vi.waitFor(() =>
    expect(page.stack.top?.address).toBe('pages/inv/transferOutOfStock/transferOutOfStockDetail?id=91'),
  )
  expect(page.sent(query)).toHaveLength(2)
  await page.stack.relaunch('pages/scanTest/scanTest')
  expect(storage.get('refreshStatus')).toBe(true)
})

test.each([
  ['somebody else was faster', refused('单据DS57已流转'), '单据DS57已流转', 1],
  ['nobody answers', noConnection(), '单据可能已经流转', 2],
])('no transfer opens when a circulation fails because %s', async (_case, reply, text, queries) => {
  await open('applicationForAllocationCreat', officeUser, { 'InvMovereqManagement/Circulation': reply })
  await page.tap('DS57', '流转')
  expect(page.text()).toContain(text)
  expect(page.stack.top?.route).toBe(`${folder}/applicationForAllocationCreat`)
  expect(page.sent(query)).toHaveLength(queries)
})
