import { afterEach, expect, test } from 'vitest'
import { openPage } from '#test/openPage'
import { storage } from '#test/storage'
import './MallPickerPage.vue'
import './ShopListPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())

test('a guide must choose a shop for the goods to send, and the next page gets the message’s data', async () => {
  page = await openPage('/pages/guider/shopList/shopList?menuName=distributionGoods&isChat=true&total=3', {
    storage: {
      Authorization: 'S',
      guiderMess: { employeeId: 1002 },
      shopList: [{ shopId: 11, shopId_ShopName: '人民路店', shopId_ShopCode: 'S11' }],
    },
    replies: { 'GuiderV2Login/GetModulesTree': [{ moduleCode: 'guider' }], 'GuiderV2Login/GetParaByCode': null },
  })
  await page.tap('确定')
  expect(page.text()).toContain('请选择服务门店')
  await page.tap('人民路店', '确定')
  expect(storage.get('selectShop')).toEqual({ shop_id: '11', shop_name: '人民路店', shop_code: 'S11' })
  expect(page.stack.top?.address).toBe(
    'pages/guider/distributionGoods/distributionGoods?shop_show=true&isChat=true&total=3',
  )
})
