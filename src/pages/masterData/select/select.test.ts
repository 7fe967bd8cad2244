import { afterEach, expect, test } from 'vitest'
import '@/select/SelectPage.vue'
import { customerUser, openPage, storeUser } from '#test/openPage'
import { storage } from '#test/storage'
import type { SelectRequest } from '@/select'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())
const stocks = 'StockManagement/GetAllForSelect'
const open = (route: string, selectSetting: SelectRequest, options: Parameters<typeof openPage>[1] = {}) =>
  openPage(route, {
    ...options,
    storage: { selectSetting: selectSetting as never, ContactDetail: { id: 501 }, ...options.storage },
    replies: { [stocks]: { items: [{ id: 5, stockName: '中心仓' }], totalCount: 1 }, ...options.replies },
  })

test.each([
  [
    'a customer’s user finds all of that customer',
    customerUser,
    { contactControl: true },
    { workPropertyIds: [1, 5], customerSupplierId: 501 },
  ],
  ['what comes in is anybody’s', customerUser, { contactControl: 'in' }, {}],
  [
    'a store’s user finds what the shop works with',
    storeUser,
    { shopControl: 'byShopWorkProperty' },
    { workPropertyIds: [0, 2, 3, 4, 6, 7], customerSupplierId: 0 },
  ],
] as const)(
  'the warehouses on offer depend on the user and on what the page asks for: %s',
  async (_case, user, narrowed, expected) => {
    page = await open(
      'pages/BasicData/BasicMoudle/Base/select',
      { key: 'stock', control: 'stock', ...narrowed },
      { user, storage: { CurrentShop: { shopWorkPropertyid: 3 } } },
    )
    const [sent] = page.sent(stocks)
    expect(sent).toMatchObject({ MaxResultCount: 20, ...expected })
    expect('workPropertyIds' in sent).toBe('workPropertyIds' in expected)
  },
)

test('a select page that no other page has opened offers only the way back', async () => {
  page = await openPage('pages/Report/select/select')
  await page.settle()
  expect(page.text()).toContain('请从需要选择的页面打开 返回')
})

test('a value chosen for a property is returned with the property’s id', async () => {
  page = await open('pages/StoreTerminal/PropsAndMaterials/Base/selectAll', {
    key: 'selectAll',
    propertyId: 91,
    control: 'stock',
  })
  await page.tap('中心仓')
  expect(storage.get('selectResult')).toEqual({
    key: 'selectAll',
    propertyId: 91,
    data: { id: 5, stockName: '中心仓' },
  })
})
