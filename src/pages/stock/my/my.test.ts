import { afterEach, expect, test } from 'vitest'
import { openPage, storeUser } from '#test/openPage'
import './MyPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())

test('a shop and its warehouse of the same name are told apart', async () => {
  const shop = { id: 11, shopName: '人民路店', shopCode: 'S11', type: 0 }
  page = await openPage('pages/inv/person/person', {
    user: storeUser,
    storage: { platformType: 2 },
    replies: {
      'ShopManagement/GetCurrentUserShop': [shop, { id: 21, stockName: '人民路店', shopCode: 'CK21', type: 1 }],
    },
  })
  await page.tap('店铺设置')
  expect(document.body.textContent).toMatch(/人民路店\s*店铺 · S11\s*人民路店\s*仓库 · CK21/)
})
