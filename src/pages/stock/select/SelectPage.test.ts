import { afterEach, expect, test } from 'vitest'
import '@/select'
import { customerUser, noConnection, openPage, refused, storeUser, type Sent } from '#test/openPage'
import { storage } from '#test/storage'
import type { SelectRequest } from '@/select'

const shops = Array.from({ length: 45 }, (_, index) => ({
  id: index + 1,
  stockCode: `C${index + 1}`,
  stockName: `仓库${index + 1}`,
}))
const listStocks = ({ fields }: Sent) => ({
  items: shops.slice(Number(fields.SkipCount), Number(fields.SkipCount) + Number(fields.MaxResultCount)),
  totalCount: shops.length,
})
let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

const open = (selectSetting: SelectRequest, options: Parameters<typeof openPage>[1] = {}) =>
  openPage('pages/inv/select/select', {
    ...options,
    storage: { selectSetting: selectSetting as never, ...options.storage },
    replies: { 'StockManagement/GetAllForSelect': listStocks, ...options.replies },
  })

test('a tap returns the chosen row, and the list uses its own page size, whatever the opener asks', async () => {
  page = await open({ key: 'outStock', control: 'stock', params: { MaxResultCount: 99999, Status: 1 } })
  await page.tap('仓库3')
  expect(page.sent('StockManagement/GetAllForSelect')[0]).toMatchObject({ MaxResultCount: 40, SkipCount: 0, Status: 1 })
  expect(storage.get('selectResult')).toEqual({ key: 'outStock', data: shops[2] })
})

test('several rows can be ticked, and at least one is needed to confirm', async () => {
  page = await open({ key: 'stocks', control: 'stock', multiple: true, buttonText: '确认' })
  await page.tap('确认')
  expect([page.text(), storage.get('selectResult')]).toEqual([expect.stringContaining('请先勾选！'), undefined])
  await page.tap('仓库2', '仓库1', '仓库4', '仓库1')
  await page.tap('确认（2）')
  expect(storage.get('selectResult')).toEqual({ key: 'stocks', multiple: true, data: [shops[1], shops[3]] })
})

test('加载全部 loads all the remaining rows', async () => {
  page = await open({ key: 'stocks', control: 'stock', multiple: true })
  await page.tap('加载全部', '全选', '确定（45）')
  expect(storage.get('selectResult')?.data).toHaveLength(45)
  expect(
    page.sent('StockManagement/GetAllForSelect').map(({ SkipCount, MaxResultCount }) => [SkipCount, MaxResultCount]),
  ).toEqual([
    [0, 40],
    [40, 5],
  ])
})

test('a search loads the list from its first row, with the text of the search field', async () => {
  page = await open({ key: 'outStock', control: 'stock' })
  await page.type('搜索', '后仓 ')
  page
    .find('搜索')
    .closest('form')!
    .dispatchEvent(new Event('submit', { cancelable: true }))
  await page.settle()
  expect(page.sent('StockManagement/GetAllForSelect').at(-1)).toMatchObject({ SearchKey: '后仓', SkipCount: 0 })
})

test('ticked rows stay chosen when a search no longer lists them', async () => {
  const search = ({ fields }: Sent) => ({
    items: shops.filter(({ stockName }) => stockName.endsWith(String(fields.SearchKey))),
    totalCount: 1,
  })
  page = await open(
    { key: 'stocks', control: 'stock', multiple: true },
    { replies: { 'StockManagement/GetAllForSelect': search } },
  )
  for (const name of ['仓库43', '仓库44', '仓库45']) {
    await page.type('搜索', name)
    page
      .find('搜索')
      .closest('form')!
      .dispatchEvent(new Event('submit', { cancelable: true }))
    await page.settle()
    await page.tap(name)
  }
  expect(page.text()).toContain('已选')
  await page.tap('仓库44', '确定（2）')
  expect(storage.get('selectResult')?.data).toEqual([shops[44], shops[42]])
})

test.each([
  ['is confirmed without a tap', ['确定'], 1],
  ['gives way to another', ['陆运', '确定'], 0],
])('a fixed list needs no request, and the present choice %s', async (_case, taps, chosen) => {
  const options = [
    { itemValue: 1, itemName: '陆运' },
    { itemValue: 2, itemName: '空运' },
  ]
  page = await open({
    key: 'way',
    options,
    rightProp: 'itemName',
    selectKey: 'itemValue',
    immediateChoose: false,
    selected: { prop: 'itemValue', value: 2 },
  })
  await page.tap(...taps)
  expect(storage.get('selectResult')).toEqual({ key: 'way', multiple: false, data: options[chosen] })
})

test('the current choice is ticked once the page of the list that contains it is loaded', async () => {
  page = await open({
    key: 'stock',
    control: 'stock',
    immediateChoose: false,
    selected: { prop: 'stockCode', value: 'C43' },
  })
  await page.tap('确定')
  expect(page.text()).toContain('请先勾选！')
  await page.scroll()
  await page.tap('确定')
  expect(storage.get('selectResult')?.data).toEqual(shops[42])
})

const shop = (shopWorkPropertyid: number) => ({
  id: 11,
  name: '人民路店',
  code: 'S11',
  shopWorkPropertyid,
  customerSupplierId: 77,
})
const all = [0, 2, 3, 4, 6, 7]
test.each([
  ['a customer user', customerUser, { contactControl: true }, {}, { workPropertyId: 1, customerSupplierId: 501 }],
  [
    'a customer user sending out',
    customerUser,
    { contactControl: 'out' },
    { KC0022: '1' },
    { workPropertyIds: [1, 5], customerSupplierId: 501 },
  ],
  [
    'a customer user receiving',
    customerUser,
    { contactControl: 'in' },
    {},
    { workPropertyIds: all, customerSupplierId: 0 },
  ],
  [
    'a store of the customer',
    storeUser,
    { shopControl: 'byShopWorkProperty' },
    { KC0022: '1', work: 5 },
    { workPropertyIds: [1, 5], customerSupplierId: 77 },
  ],
  [
    'another store',
    storeUser,
    { shopControl: 'byShopWorkProperty' },
    { work: 3 },
    { workPropertyIds: all, customerSupplierId: 0 },
  ],
] as const)(
  '%s finds only the warehouses that they may see',
  async (_case, user, control, { KC0022, work = 1 }: { KC0022?: string; work?: number }, filter) => {
    page = await open(
      { key: 'stock', control: 'stock', ...control },
      {
        user,
        storage: { ContactDetail: { id: 501, contactCode: 'K', contactName: 'K' }, CurrentShop: shop(work) },
        replies: { 'BasParaConfig/GetParasByCodes': [{ paraCode: 'KC0022', paraValue: KC0022 }] },
      },
    )
    expect(page.sent('StockManagement/GetAllForSelect')[0]).toMatchObject(filter)
  },
)

test("the user can try again when the setting that filters the list couldn't be loaded", async () => {
  page = await open(
    { key: 'stock', control: 'stock', contactControl: 'out' },
    { user: customerUser, replies: { 'BasParaConfig/GetParasByCodes': noConnection() } },
  )
  expect(page.sent('StockManagement/GetAllForSelect')).toEqual([])
  page.replies['BasParaConfig/GetParasByCodes'] = [{ paraCode: 'KC0022', paraValue: '0' }]
  await page.tap('重试')
  expect(page.sent('StockManagement/GetAllForSelect')).toMatchObject([
    { workPropertyIds: [1, 5], customerSupplierId: 0 },
  ])
})

test('the setting that filters the list is loaded only once, even if the chain has no value for it', async () => {
  page = await open(
    { key: 'stock', control: 'stock', contactControl: 'out' },
    { user: customerUser, replies: { 'BasParaConfig/GetParasByCodes': [] } },
  )
  await page.scroll()
  expect(page.sent('StockManagement/GetAllForSelect')).toHaveLength(2)
  expect(page.sent('BasParaConfig/GetParasByCodes')).toHaveLength(1)
})

test('a refusal is shown, and the list can be asked again', async () => {
  page = await open(
    { key: 'outStock', control: 'stock' },
    { replies: { 'StockManagement/GetAllForSelect': refused('仓库服务停用') } },
  )
  expect(page.text()).toContain('仓库服务停用')
  page.replies['StockManagement/GetAllForSelect'] = listStocks
  await page.tap('重试')
  expect(page.text()).toContain('仓库1')
})
