import { afterEach, expect, test, vi } from 'vitest'
import { noConnection, refused, type Replies, type Sent } from '#test/backEnd'
import { openPage } from '#test/openPage'
import { header, line } from '#test/propRequest'
import './HeaderPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())

const other = { id: 12, shopCode: 'S12', shopName: '解放路店' }
async function open(data: object, more: Replies = {}) {
  page = await openPage(
    `pages/StoreTerminal/PropsAndMaterials/Base/newStoreMs?data=${encodeURIComponent(JSON.stringify({ MenuUrl: 'stPropApplicationForm', ...data }))}`,
    {
      replies: {
        'ModuleManagement/GetButtonPermission': { Update: true },
        'AdAreaManagement/GetListByAdAreaId': [],
        'StPropApplicationForm/Get': header,
        'stPropApplicationForm/GetReqDtl': { items: [line], totalCount: 1 },
        'BasParaConfig/GetParasByCodes': [],
        'DataDictionary/GetDictItem': [],
        'ShopManagement/GetAllForSelect': { items: [other], totalCount: 1 },
        'ShopManagement/GetAllShops': {
          items: [
            { id: 120, shopCode: 'S120', customerSupplierId: 600, manager: '李敏' },
            {
              ...other,
              customerSupplierId: 512,
              manager: '王强',
              phone: '0571',
              shopAddress: '解放路 2 号',
              adAreaIdFullName: '浙江省>杭州市>上城区',
            },
          ],
        },
        'ContactCustomerManagement/GetContactDetail': { contact_MainTable: { contactName: '解放路店业主' } },
        'CategoryManagement/SearchTree': [],
        'PropertyManagement/SearchTree': [],
        'CurrencyManagement/GetCurrencyByOu': { id: 1 },
        'Price/GetPropWholePrice': [{ skuId: 101, wholePrice: 6 }],
        'stPropApplicationForm/Update': null,
        'StPropApplicationForm/AddOrUpdateReqDtl': null,
        ...more,
      },
    },
  )
}

test('choosing a shop again brings the customer that it has got since', async () => {
  await open({ shopId: 12, shopCode: 'S12', shopName: '解放路店' })
  await page.tap('解放路店')
  await page.settle()
  await page.tap('S12')
  await page.settle()
  expect([...document.querySelectorAll('input')].map(({ value }) => value)).toContain('解放路店业主')
})

test.each([
  ['props', 'StPropApplicationForm', [6]],
  ['materials', 'MaterialReq', [6]],
  ['materials without such a price', 'MaterialReq', []],
])('changing the shop brings its customer’s prices, if there are any: %s', async (_what, service, prices) => {
  const menu = { MaterialReq: 'materialReq' }[service]
  await open(
    { id: 7, totalCount: 1, ...(menu && { MenuUrl: menu }) },
    {
      'Price/GetPropWholePrice': prices.map((wholePrice) => ({ skuId: 101, wholePrice })),
      'MaterialReq/Get': header,
      'MaterialReq/GetReqDtl': { items: [line], totalCount: 1 },
      'materialReq/Update': null,
      'MaterialReq/AddOrUpdateReqDtl': null,
    },
  )
  await page.tap('人民路店', '解放路店')
  await page.settle()
  await page.tap('保存')
  await page.settle()
  expect(page.sent('Price/GetPropWholePrice')).toMatchObject([{ contactId: 512 }])
  expect(page.sent(`${service}/AddOrUpdateReqDtl`)).toMatchObject(
    prices.map(() => ({ id: 7, reqObjLst: [{ id: 1, shopId: 12, payPrice: 6, payamount: 12 }] })),
  )
})

test.each([
  ['get no answer', noConnection()],
  ['are refused', refused('系统繁忙')],
])(
  'a user whose new shop is saved while its prices %s is told to save again, which brings them',
  async (_case, reply) => {
    const prices = 'StPropApplicationForm/AddOrUpdateReqDtl'
    let savedHeader = header
    await open(
      { id: 7, totalCount: 1 },
      {
        'StPropApplicationForm/Get': () => savedHeader,
        'stPropApplicationForm/Update': ({ fields }: Sent) => void (savedHeader = { ...header, ...fields }),
        [prices]: reply,
      },
    )
    await page.tap('人民路店', '解放路店')
    await page.settle()
    await page.tap('保存')
    await vi.waitFor(() => page.find('店铺已改，但明细可能还是原来的价格。离开前请再保存一次。'))
    expect(savedHeader.customerId).toBe(512)
    page.replies[prices] = null
    await page.tap('确定', '保存')
    await vi.waitFor(() => expect(page.sent(prices)).toHaveLength(2))
    expect(page.sent(prices)[1]).toMatchObject({ reqObjLst: [{ shopId: 12, payPrice: 6 }] })
  },
)
