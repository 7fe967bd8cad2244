import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { startScanInputs } from '@/scan'
import { officeUser, openPage, refused, storeUser, type Replies, type Sent } from '#test/openPage'
// Imported here, before the first test starts its clock.
import './AvailablePage.vue'

startScanInputs()
const service = 'InventoryOccupyReportManagement'
const CurrentShop = { id: 11, name: '人民路店', code: 'S11', stockId: 21, stockName: '人民路店仓' }
const found = (...items: object[]) => ({
  pagedResultDtoList: { items, totalCount: items.length },
  totalDto: { nowQty: 7, retailPricetotal: 903 },
})
const line = (stockName: string) => ({
  id: stockName,
  stockName,
  productName: '上衣',
  productCode: 'P1',
  barCode: '6901',
  specValueName: '白 / L',
  retailPrice: 129,
  nowQty: 4,
  occupyQty: 1,
  availableQty: 3,
  transportQty: 0,
  retailAmount: 516,
})
const sizes = (...qtys: number[]) => ['M', 'L'].map((size, index) => ({ size, nowQty: qtys[index] }))
const replies: Replies = {
  [`${service}/InvByProductPage`]: found({
    id: 1,
    productName: '上衣',
    productCode: 'P1',
    invByProductColorDtos: [
      { colorCode: '01', invByProductSizes: sizes(2, 3) },
      { colorCode: '02', invByProductSizes: sizes(5, 6) },
    ],
  }),
  [`${service}/InvStockGroup`]: { total: { nowQtyTotal: 16, retailAmountTotal: 2064 } },
  [`${service}/InvReoprt`]: found(line('解放路店仓')),
  'SkuManagement/ScanCode': ({ fields }: Sent) =>
    fields.skuCode === '6901' ? { productCode: 'P1' } : refused('条码不存在'),
  'SpecManagement/GetSpecTree': [
    {
      children: [
        { id: 1, specCode: 'Color', specName: '颜色' },
        { id: 2, specCode: 'Size', specName: '尺码' },
      ],
    },
  ],
  'SpecValueManagement/GetSpecId': {
    items: [
      { specValueCode: '01', specValueName: '白' },
      { specValueCode: '02', specValueName: '黑' },
    ],
  },
  'InvMovereqManagement/GetReatilStockInfos': [{ stockId: 20, stockName: '中心仓' }],
  'BasParaConfig/GetParasByCodes': [{ paraCode: 'SD0008', paraValue: '1' }],
}
let page: Awaited<ReturnType<typeof openPage>>
const open = async ({
  user = storeUser,
  query = '',
  ...more
}: Parameters<typeof openPage>[1] & { query?: string } = {}) =>
  (page = await openPage(`pages/Report/availableInventoryReport/availableInventoryReport${query}`, {
    user,
    storage: { CurrentShop, ...more.storage },
    replies: { ...replies, ...more.replies },
  }))
async function ask(text: string, kind = '条码') {
  await page.type(kind, text)
  await page.tap('搜索')
}
const sent = (method: string) => page.sent(`${service}/${method}`)
const remembered = { avaInvRepStockCache: { userId: 102, tab1: { id: [22, 23], name: '解放路店仓,滨江店仓' } } }
beforeEach(() => void vi.spyOn(console, 'warn').mockImplementation(() => {}))
afterEach(() => page.close())

test('a store user sees the available stock of their own shop at once, and of no other shop', async () => {
  await open({ storage: { avaInvRepStockCache: { userId: 102, tab0: { id: [99], name: '别处' } } } })
  expect(sent('InvByProductPage')).toEqual([
    {
      RouteName: 'availableInventoryReport',
      allCode: '',
      barCode: '',
      productCode: '',
      productName: '',
      barAndSkuList: [],
      ouId: [3],
      ouids: [3],
      ouName: '示范零售',
      stockId: [21],
      stockIds: [21],
      stockName: '人民路店仓',
      invInventoryType: 1,
      isTransportation: 1,
      isZeroInventory: false,
      isNegativeInventory: false,
      isApp: true,
      isRetailPrice: 1,
      categoryIds: [],
      categoryName: '',
      brandIds: [],
      brandName: '',
      unitIds: [],
      unitName: '',
      yearPropertyValueCode: [],
      yearPropertyValueName: '',
      seasonPropertyValueCode: [],
      seasonPropertyValueName: '',
      skipCount: 0,
      maxResultCount: 10,
      filerJson: '',
    },
  ])
  expect(page.text()).toMatch(
    /人民路店仓 实际库存 16 库存金额 ¥2,064.00 1 款 上衣 P1 实际库存 16 白 M 2 L 3 黑 M 5 L 6/,
  )
  await ask('6901')
  expect(sent('InvStockGroup').at(-1)).toMatchObject({ barCode: '6901', barAndSkuList: ['6901'], productCode: [] })
})

test.each([
  ['looks for its goods wherever the user may look', '1', [[['6901'], [22, 23, 24]]]],
  ['begins as always where shops don’t see each other', '0', []],
])('the available stock report that is opened for other shops %s', async (_case, SD0008, asked) => {
  await open({
    storage: remembered,
    query: '?scope=1&code=6901',
    replies: {
      'BasParaConfig/GetParasByCodes': [{ paraCode: 'SD0008', paraValue: SD0008 }],
      'StockManagement/GetAllForSelect': { items: [22, 23, 24].map((id) => ({ id, stockName: `仓${id}` })) },
    },
  })
  await vi.waitFor(() => expect(sent(asked.length ? 'InvReoprt' : 'InvByProductPage')).toHaveLength(1))
  expect(sent('InvReoprt').map(({ barAndSkuList, stockIds }) => [barAndSkuList, stockIds])).toEqual(asked)
})

test('the report that is opened for other shops searches for a label scanned while it was loading', async () => {
  let answer = (_parameters: object[]) => {}
  await open({
    storage: remembered,
    query: '?scope=1&code=6901',
    replies: {
      'BasParaConfig/GetParasByCodes': () => new Promise((resolve) => (answer = resolve)),
      'StockManagement/GetAllForSelect': { items: [{ id: 22, stockName: '仓' }] },
    },
  })
  window.dispatchEvent(new CustomEvent('NativeScanEvent', { detail: { code: '6902' } }))
  await page.settle()
  answer([{ paraCode: 'SD0008', paraValue: '1' }])
  await vi.waitFor(() => expect(sent('InvReoprt').at(-1)).toMatchObject({ barAndSkuList: ['6902'], stockIds: [22] }))
})

test('chosen colours narrow goods, sizes and their sum, and hide the totals', async () => {
  await open()
  await page.tap('筛选', '颜色', '黑', '确定', '确定')
  const [{ configOutPutDtos }] = JSON.parse(String(sent('InvByProductPage').at(-1)!.filerJson))
  expect(configOutPutDtos).toEqual([
    expect.objectContaining({
      infoFliterValue: 1,
      totalCount: 0,
      crmFlterConfigItems: [{ value: '02', code: '02', displayValue: '黑' }],
    }),
  ])
  expect(page.text()).toMatch(/上衣 P1 实际库存 11 黑 M 5 L 6$/)
  expect(document.querySelector('.shop-goods .goods > .num')?.textContent).toContain('11')
  expect(page.text()).not.toContain('¥2,064')
})

test.each([
  ['its goods in all sizes', '6901', true, { productCode: ['P1', 'P1'], barAndSkuList: [] }],
  ['the size in hand alone', '6901', false, { productCode: [], barAndSkuList: ['6901'] }],
])('a label finds %s in the other shops', async (_what, code, checked, expected) => {
  await open({ storage: { ...remembered, avaInvFullSizeQueryCache: { userId: 102, checked } } })
  await page.tap('邻店')
  expect(sent('InvReoprt')).toEqual([])
  await ask(code)
  expect(sent('InvReoprt')).toMatchObject([{ ...expected, stockId: [22, 23] }])
  expect(page.text()).toMatch(/解放路店仓 可用库存 3/)
})

test('changing the kind of search has no effect until the next search', async () => {
  await open()
  await ask('6901')
  const before = sent('InvByProductPage').length
  await page.tap('搜索方式', '商品名称')
  expect(page.text()).toContain('上衣')
  expect(sent('InvByProductPage')).toHaveLength(before)
  await ask('上衣', '商品名称')
  expect(sent('InvByProductPage').at(-1)).toMatchObject({ productName: '上衣', barCode: '' })
})

test('a search for an unknown code says that nothing was found, and the next search works', async () => {
  await open({ storage: { ...remembered, avaInvFullSizeQueryCache: { userId: 102, checked: true } } })
  page.replies[`${service}/InvByProductPage`] = found()
  await ask('404')
  expect(page.text()).toMatch(/ 没有找到 404 的库存/)
  await page.tap('邻店')
  await ask('404')
  expect(page.text()).toMatch(/2 个仓库里没有找到 404 的库存.*条码不存在/)
  expect(sent('InvReoprt')).toEqual([])
  await ask('6901')
  expect(page.text()).toContain('解放路店仓')
})

test('a code is searched for only once a warehouse has been chosen', async () => {
  await open({ user: officeUser, storage: remembered })
  await ask('6901')
  expect(page.text()).toContain('高级筛选里仓库必选')
  expect(sent('InvByProductPage')).toEqual([])
  page.replies['StockManagement/GetAllForSelect'] = {
    items: [{ id: 23, stockName: '滨江店仓', stockCode: 'CK23' }],
    totalCount: 1,
  }
  await page.tap('选择仓库', '滨江店仓')
  expect(sent('InvByProductPage')).toMatchObject([{ barCode: '6901', stockIds: [23] }])
})

test("another organisation's warehouse is searched with that organisation, and isn't remembered", async () => {
  await open({
    user: officeUser,
    // Earlier versions also stored warehouses of other organisations.
    storage: { avaInvRepStockCache: { userId: 101, tab0: { id: [71], name: '华东仓' } } },
    replies: {
      'OuManagement/GetOusByTypePage': {
        items: [{ id: 31, ouName: '华东公司' }],
        totalCount: 1,
      },
      'StockManagement/GetAllForSelect': { items: [{ id: 71, stockName: '华东仓', stockCode: 'CK71' }], totalCount: 1 },
    },
  })
  await page.tap('筛选', '组织', '华东公司', '请选择', '华东仓', '确定')
  await ask('6901')
  expect(sent('InvByProductPage').at(-1)).toMatchObject({ ouId: [31], stockIds: [71] })
  await page.tap('总仓', '本店')
  await ask('6901')
  expect(page.text()).toContain('高级筛选里仓库必选')
  await page.tap('选择仓库', '华东仓')
  expect(sent('InvByProductPage').at(-1)).toMatchObject({ ouId: [3], stockIds: [71] })
})

test('an answer that arrives after the user has switched to another place is dropped', async () => {
  let answer = (_rows: object) => {}
  await open({
    storage: remembered,
    replies: { [`${service}/InvReoprt`]: () => new Promise((resolve) => (answer = resolve)) },
  })
  await page.tap('邻店')
  await ask('6901')
  await page.tap('总仓')
  answer(found(line('解放路店仓')))
  await page.settle()
  expect(page.text()).toMatch(/中心仓.*扫描商品/)
  expect(page.text()).not.toContain('解放路店仓')
})

test('an empty search in other shops is refused with a message', async () => {
  await open({ storage: remembered })
  await page.tap('邻店')
  await page.tap('搜索')
  expect(page.text()).toContain('请输入关键词查询')
})
