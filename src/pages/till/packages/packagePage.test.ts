import { afterEach, expect, test, vi } from 'vitest'
import { cart } from '@/pos/sale'
import { openPage, storeUser } from '#test/openPage'
import { login, shop } from '#test/till'
import './PackagePage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

test('a package has its name and number from the list, and its goods from its own record', async () => {
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    storage: { posLogin: login },
    replies: {
      ...shop,
      'BasPackage/GetPageForPos': {
        items: [{ id: 50, packageCode: 'T', packageName: '礼盒', price: 88 }],
        totalCount: 1,
      },
      'BasPackage/GetForPos': {
        price: 88,
        pgroupLst: [{ id: 3, productLst: [{ productId: 1, productName: '上衣' }] }],
      },
      'SkuManagement/GetProductDetail': { items: [{ skuId: 11, productId: 1, productName: '上衣', barcode: '6901' }] },
    },
  })
  await vi.waitFor(() => page.find('套餐'))
  await page.tap('套餐', '礼盒')
  await vi.waitFor(() => page.find('上衣'))
  await page.tap('上衣', '加入')
  const line = { packageId: 50, packageName: '礼盒', productCode: 'T', payamount: 88 }
  await vi.waitFor(() => expect(cart()).toMatchObject([line]))
})
