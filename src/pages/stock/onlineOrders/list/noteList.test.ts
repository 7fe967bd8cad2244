import { afterEach, expect, test, vi } from 'vitest'
import { openPage, storeUser } from '#test/openPage'
import { storage } from '#test/storage'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

const asked = () => page.sent('OmsDnOmniManagement/DnOmniResult').at(-1)

test('orders are listed by review state, and one found by its pick-up code is opened with that code', async () => {
  page = await openPage('pages/inv/allChannelsInvoiceReview/allChannelsInvoiceReviewList', {
    user: storeUser,
    storage: {
      CurrentShop: { id: 11, name: '人民路店', code: 'S11', stockId: 21, stockName: '人民路店仓' },
      allChannelsInvoiceSearchType: 2,
    },
    replies: {
      'ModuleManagement/GetButtonPermission': {},
      'OmsDnOmniManagement/DnOmniResult': {
        items: [
          {
            id: 7,
            ouId: 3,
            billCode: 'FH7',
            platformId: 0,
            transStatus: 2,
            soDate: new Date(Date.now() - 7_200_000).toISOString(),
          },
        ],
        totalCount: 1,
      },
    },
  })
  await vi.waitFor(() => expect(page.text()).toContain('已下单 2小时'))
  expect(asked()).toMatchObject({
    routeName: 'allChannelsInvoice',
    businessStatusList: [4, 5, 6],
    checkStatus: 1,
    deliveryOuId: [3],
    deliveryShopId: [11],
    deliveryShopName: ['人民路店'],
    deliveryStockId: [21],
    SkipCount: 0,
    MaxResultCount: 10,
  })
  const search = async (text: string) => {
    await page.type('提货码', text)
    page.find('提货码').closest('form')!.requestSubmit()
    await vi.waitFor(() => expect(asked()).toMatchObject({ pickupCode: text }))
  }
  // A parcel that waits for its customer is already packed.
  await search('66')
  expect(asked()).toMatchObject({ businessStatusList: [4, 5, 6], checkStatus: '' })
  await search('')
  expect(asked()).toMatchObject({ checkStatus: 1 })
  for (const [tab, expected] of [
    ['已复核', { checkStatus: 2 }],
    ['全部', { businessStatusList: [], checkStatus: '' }],
    ['已发货', { businessStatusList: [7], checkStatus: '' }],
  ] as const) {
    await page.tap(tab)
    expect(asked()).toMatchObject(expected)
  }
  await search('66 88')
  expect(asked()).toMatchObject({ billCode: '' })
  await page.settle()
  await page.tap('FH7')
  await vi.waitFor(() =>
    expect(page.stack.top?.panes.get('right')?.top?.address).toBe(
      'pages/inv/allChannelsInvoiceReview/allChannelsInvoiceReviewModify?id=7&ouId=3&pickupCode=66%2088',
    ),
  )
  expect(storage.get('allChannelsInvoiceSearchType')).toBe(2)
})

test("a warehouse sees the orders that it has to send, and isn't taken for a shop with the same id", async () => {
  page = await openPage('pages/inv/allChannelsInvoiceReview/allChannelsInvoiceReviewList', {
    user: storeUser,
    storage: { CurrentShop: { id: 11, name: '中心仓', stockId: 11, stockName: '中心仓', type: 1 } },
    replies: { 'ModuleManagement/GetButtonPermission': {}, 'OmsDnOmniManagement/DnOmniResult': { items: [] } },
  })
  await vi.waitFor(() => expect(asked()).toMatchObject({ deliveryShopId: [], deliveryStockId: [11] }))
})
