import { afterEach, expect, test, vi } from 'vitest'
import { removeLine } from '@/pos/cart'
import { enterGoods, findGoods } from '@/pos/goods'
import { cart } from '@/pos/sale'
import { openPage, storeUser } from '#test/openPage'
import { login, shop } from '#test/till'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())
const t = (_key: string, text: string) => text

test.each([
  ['giftModify/giftModify', '选择赠品'],
  ['batchCorrelation/singleChoiceBatch', '选择批次'],
  ['commodityDetail/commodityDetail', '商品详情'],
  ['uniqueCodeList/uniqueCodeList', '查看商品唯一码'],
])('%s ends with its line, though the next customer has the same goods', async (route, title) => {
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    storage: { posLogin: login },
    replies: { ...shop, 'ProductGift/GetGiftRetails': [] },
  })
  await vi.waitFor(() => expect(page.text()).toContain('扫描商品开始收银'))
  const found = await findGoods('6901', t)
  enterGoods(found, t)
  await page.stack.open(`/pages/mobilePOS/${route}?line=${cart()[0].lineId}`)
  await vi.waitFor(() => expect(page.text()).toContain(title))
  // A page above the line's own page can't go on without the line.
  await page.stack.open(`/pages/mobilePOS/giftModify/giftModify?line=${cart()[0].lineId}`)
  removeLine(cart()[0])
  enterGoods(found, t)
  await vi.waitFor(() => expect(page.stack.pages).toHaveLength(1))
  expect(cart()).toMatchObject([{ seq: 1, qty: 1 }])
})
