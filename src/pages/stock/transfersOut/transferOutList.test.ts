import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { refreshSet } from '@/changes'
import { device, events } from '@/platform'
import { updateToday } from '@/store'
import { customerUser, noConnection, officeUser, openPage, storeUser, type Replies } from '#test/openPage'
import { storage } from '#test/storage'
import { transferOutList } from './transferOutList'

const query = 'InvMoveInoutManagement/QueryMoveInoutData'
const rows = [
  {
    id: 57,
    billCode: 'DB57',
    outBillStatus: 4,
    outBillStatusName: '已生效',
    outQty: 12345,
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
  [query]: { pagedResultDtoList: { items: rows, totalCount: 1 } },
  'HubInvPhysicalManagement/ValidationMonthBalanc': true,
}
let page: Awaited<ReturnType<typeof openPage>>
const open = async (options: Parameters<typeof openPage>[1] = {}, address = '') =>
  (page = await openPage(`pages/inv/transferOutOfStock/transferOutOfStockList${address}`, {
    ...options,
    storage: { CurrentShop, ...options.storage },
    replies: { ...usual, ...options.replies },
  }))
const last = () => page.sent(query).at(-1)
const parameters = (values: Record<string, string>) => ({
  'BasParaConfig/GetParasByCodes': Object.entries(values).map(([paraCode, paraValue]) => ({ paraCode, paraValue })),
})
beforeEach(() => void (device.isPad = false))
afterEach(() => page.close())

test('a store user sees only bills of the own warehouse, even after resetting the filter', async () => {
  await open({ user: storeUser })
  const own = {
    OutStockId: [21],
    OutOuId: [3],
    InStockId: [],
    BusinessStatus: [1],
    TerminalType: 2,
    Property: 1,
    CustomersupplierId: 511,
  }
  expect(last()).toMatchObject(own)
  await page.tap('筛选')
  await page.type('备注', '元旦')
  await page.tap('重置', '确定', '全部')
  expect(last()).toMatchObject({ ...own, BusinessStatus: [], Remark: '', SkipCount: 0 })
})

test.each([
  [
    'shop',
    storeUser,
    'ShopManagement/GetCurrentUserShop',
    [{ ...CurrentShop, shopName: '人民路店' }],
    { OutStockId: [21] },
  ],
  [
    'customer',
    { ...customerUser, userContacts: [{ contactId: 501 }] },
    'ContactCustomerManagement/GetContactDetail',
    { contact_MainTable: { id: 501 } },
    { CustomersupplierId: 501 },
  ],
])(
  'without the user’s %s no bills are shown; they come once it is known',
  async (_case, user, question, answer, expected) => {
    vi.spyOn(console, 'error').mockReturnValue()
    let found = (_answer: unknown) => {}
    const replies = { [question]: () => new Promise((resolve) => (found = resolve)) }
    await open({ user, replies, storage: { CurrentShop: undefined, refreshStatus: true } })
    expect(page.text()).not.toContain('新增')
    await page.tap('去首页')
    await page.stack.open('pages/inv/transferOutOfStock/transferOutOfStockList')
    await page.settle()
    expect(page.text()).toContain('请先在首页选择')
    expect(page.sent(query)).toEqual([])
    found(answer)
    await vi.waitFor(() => expect(page.text()).toContain('DB57'))
    expect(page.sent(query)).toMatchObject([expected])
  },
)

test('a shop without a warehouse has no bills of its own, and nobody else’s are shown', async () => {
  await open({ user: storeUser, storage: { CurrentShop: { ...CurrentShop, stockId: 0 } } })
  expect(page.text()).toContain('当前用户没有仓库')
  expect(page.text()).not.toContain('新增')
  expect(page.sent(query)).toEqual([])
})

test("the list loads no bills until it knows the user's warehouse, even after a change or filter", async () => {
  let answer = (_parameters: unknown[]) => {}
  const replies = { 'BasParaConfig/GetParasByCodes': () => new Promise<unknown[]>((resolve) => (answer = resolve)) }
  await open({ user: storeUser, replies, storage: { refreshStatus: true } })
  await page.tap('筛选')
  expect(page.sent(query)).toEqual([])
  expect(page.text()).not.toContain('高级筛选')
  answer([])
  await vi.waitFor(() => expect(page.text()).toContain('DB57'))
  expect(page.sent(query)).toMatchObject([{ OutStockId: [21] }])
  expect(page.text()).toContain('高级筛选')
})

test('rights that failed to load are requested again with the next token', async () => {
  const question = 'ModuleManagement/GetButtonPermission'
  await open({ replies: { [question]: noConnection() } })
  expect(page.text()).toContain('DB57')
  expect(() => page.find('新增')).toThrow()
  const before = page.sent(question).length
  for (const reply of [noConnection(), usual[question]]) {
    page.replies[question] = reply
    events.emit('TOKEN_UPDATED', { token: 'U', aliToken: 'Bearer U', refresh: true })
    await page.settle()
  }
  page.find('新增')
  expect(page.sent(question)).toHaveLength(before + 2)
})

test.each([
  ['a store that receives', storeUser, { KC0025: '1' }, { OutStockId: [], InStockId: [21], InOuId: [3] }],
  [
    'an office whose organisations come first',
    officeUser,
    { KC0072: '0' },
    { OutOuId: [3], InOuId: [], OutStockId: [] },
  ],
  ['an office', officeUser, {}, { OutOuId: [], InOuId: [] }],
])('the list starts with the filter for %s', async (_case, user, values, expected) => {
  await open({ user, replies: parameters(values) })
  expect(last()).toMatchObject(expected)
})

test('the list of quick transfers starts with the shop and its only tax-free warehouse', async () => {
  await open(
    {
      user: storeUser,
      replies: { 'TaxFreeConfig/GetTaxFreeConfigStockByShops': [{ stockId: 30, stockName: '免税仓' }] },
    },
    '?type=quickAllocation',
  )
  expect(last()).toMatchObject({ OutStockId: [21], InStockId: [30], InOuId: [3] })
})

test('warehouses chosen in the filter bring their organisations, and apply once it is confirmed', async () => {
  await open()
  await page.tap('筛选', '调出仓库')
  expect(storage.get('selectSetting')).toMatchObject({
    key: 'outStock',
    multiple: true,
    params: { RouteName: 'transferOutOfStock', containOoss: 1 },
  })
  const stock = { ouId: 5, ouId_OuName: '华东' }
  storage.set('selectResult', {
    key: 'outStock',
    data: [
      { ...stock, id: 21, stockName: '甲' },
      { ...stock, id: 22, stockName: '乙' },
    ],
  })
  await page.stack.back()
  await page.settle()
  expect(page.sent(query)).toHaveLength(1)
  await page.tap('确定')
  expect(last()).toMatchObject({ OutStockId: [21, 22], OutStockName: '甲,乙', OutOuId: [5, 5], OutOuName: '华东' })

  // A choice that isn't confirmed leaves them as they were, with their organisations.
  const choose = async (take: (ticked: object[]) => object[]) => {
    await page.tap('筛选', '调出仓库')
    storage.set('selectResult', { key: 'outStock', data: take(storage.get('selectSetting').ticked) })
    await page.stack.back()
    await page.settle()
  }
  const other = { id: 23, ouId: 6, ouId_OuName: '华北', stockName: '丙' }
  await choose(() => [other])
  await page.tap('关闭')
  await choose((ticked) => [other, ...ticked])
  await page.tap('确定')
  expect(last()).toMatchObject({ OutStockId: [23, 21, 22], OutOuId: [6, 5, 5] })
})

test('an open list moves its date filter on to the next day', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-05-01T10:00') })
  await open()
  vi.setSystemTime(new Date('2026-05-02T10:00'))
  await page.stack.open('pages/scanTest/scanTest')
  storage.set('refreshStatus', true)
  await page.stack.back()
  await page.settle()
  const ends = page.sent(query).map(({ OutDateEnd }) => new Date(OutDateEnd as string).getDate())
  vi.useRealTimers()
  expect(ends).toEqual([1, 2])
})

test('the date filter keeps its name on a later day, and rows stay until new ones arrive', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-05-01T10:00') })
  await open()
  page.replies[query] = noConnection()
  vi.setSystemTime(new Date('2026-05-03T10:00'))
  updateToday()
  await page.settle()
  expect(new Date(last()!.OutDateEnd as string).getDate()).toBe(3)
  expect(page.text()).toMatch(/近7天.*DB57/)
  await page.tap('筛选')
  expect(page.text()).toContain('05-03')
  vi.useRealTimers()
  updateToday()
})

test('a search by remark is limited to thirty days', async () => {
  await open()
  await page.tap('筛选')
  await page.type('备注', '元旦')
  await page.tap('调出日期')
  await vi.waitFor(() => page.find('上一年'))
  await page.tap('上一年', '5', '下一年', '6', '确定')
  expect(page.text()).toContain('按备注查询，调出日期跨度不允许超过30天')
  expect(page.sent(query)).toHaveLength(1)
})

test("the date filter can't be removed while the list is filtered by a remark", async () => {
  await open({ replies: { [query]: { pagedResultDtoList: { items: [], totalCount: 0 } } } })
  await page.tap('筛选')
  await page.type('备注', '元旦')
  await page.tap('确定', '近7天')
  expect(page.text()).toContain('按备注查询，调出日期跨度不允许超过30天')
  expect(page.sent(query)).toHaveLength(2)
  await page.tap('清除筛选')
  expect(last()).toMatchObject({ Remark: '', OutDateStart: '' })
})

test('a list opened for one bill loads only that bill, until it is refreshed or filtered', async () => {
  await open({}, '?id=57')
  expect(last()).toMatchObject({ Id: 57, OuId: 0, OutDateStart: '', BusinessStatus: [] })
  refreshSet()
  await page.settle()
  expect(last()).not.toHaveProperty('Id')
  await page.tap('已调出')
  expect(last()).toMatchObject({ BusinessStatus: [3], OuId: 3 })
  expect(last()).not.toHaveProperty('Id')
})

test('a kind of list can set its first tab and page size, and can be opened for several bills', async () => {
  const changed = { firstTab: 2, pageSize: 25, several: (codes: string[]) => ({ BillCode: codes.join() }) }
  Object.assign(transferOutList, changed)
  try {
    await open()
    expect(last()).toMatchObject({ ...transferOutList.tabs[2].fields, MaxResultCount: 25 })
    page.close()
    await open({}, '?billCodeList=DB57,DB58')
    refreshSet()
    await page.settle()
    expect(page.sent(query).map(({ BillCode }) => BillCode)).toEqual(['DB57,DB58', 'DB57,DB58'])
    await page.tap('全部')
    expect(last()).toMatchObject({ BillCode: '', MaxResultCount: 25 })
    // A new bill would be missing among those that were found.
    for (const way of ['只显示找到的单据', '新增']) {
      page.close()
      await open({}, '?billCodeList=DB57')
      await page.tap(way)
      await vi.waitFor(() => expect(last()).toMatchObject({ BillCode: '' }))
    }
  } finally {
    for (const field of Object.keys(changed)) delete transferOutList[field as keyof typeof changed]
  }
})

test('a changed bill reloads the list once, when it is seen again', async () => {
  await open()
  await page.stack.open('pages/scanTest/scanTest')
  storage.set('refreshStatus', true)
  await page.stack.back()
  await page.settle()
  expect([page.sent(query).length, storage.get('refreshStatus')]).toEqual([2, undefined])
})

test('a new bill needs the right and an open month', async () => {
  await open({ replies: { 'ModuleManagement/GetButtonPermission': {} } })
  expect(document.querySelector('.list-add')).toBeNull()
  page.close()
  await open()
  await page.tap('新增', '手工新增')
  await vi.waitFor(() =>
    expect(page.stack.top?.address).toBe('pages/inv/transferOutOfStock/transferOutOfStockDetail?id=0'),
  )
})

test('a list that loads late on a tablet keeps the bill that the user has opened beside it', async () => {
  device.isPad = true
  await open()
  const beside = () => page.stack.top?.panes.get('right')?.top?.query.number('id')
  await vi.waitFor(() => expect(beside()).toBe(57))
  let answer = (_rows: unknown) => {}
  page.replies[query] = () => new Promise((resolve) => (answer = resolve))
  await page.tap('全部', '新增', '手工新增')
  await vi.waitFor(() => expect(beside()).toBe(0))
  answer(usual[query])
  await vi.waitFor(() => expect(page.text()).toContain('DB57'))
  await page.settle()
  expect(beside()).toBe(0)
})

test('a shop with tax-free warehouses can create a quick transfer', async () => {
  await open({
    user: storeUser,
    replies: { 'TaxFreeConfig/GetTaxFreeConfigStockByShops': [{ stockId: 30, stockName: '免税仓' }] },
  })
  await page.tap('新增', '快速调拨')
  await vi.waitFor(() => expect(page.stack.top?.address).toContain('id=0&type=quickAllocation'))
})
