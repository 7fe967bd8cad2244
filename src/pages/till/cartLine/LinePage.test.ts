import { afterEach, expect, test, vi } from 'vitest'
import { enterGoods, findGoods } from '@/pos/goods'
import { cart } from '@/pos/sale'
import { openPage, storeUser } from '#test/openPage'
import { login, shop } from '#test/till'
import './LinePage.vue'

const t = (_key: string, text: string) => text
let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

test('a user who taps 营业员 before the salespeople are loaded still gets the choice', async () => {
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    storage: { posLogin: login },
    replies: shop,
  })
  await vi.waitFor(() => expect(page.text()).toContain('扫描商品开始收银'))
  enterGoods(await findGoods('6901', t), t)
  const employees = 'EmployeeManagement/GetAllListForSelect'
  const answers: (() => void)[] = []
  page.replies[employees] = () => new Promise((resolve) => answers.push(() => resolve(shop[employees])))
  await page.stack.open(`/pages/mobilePOS/commodityDetail/commodityDetail?line=${cart()[0].lineId}`)
  await vi.waitFor(() => expect(page.text()).toContain('商品详情'))
  await page.tap('营业员')
  await vi.waitFor(() => {
    answers.splice(0).forEach((answer) => answer())
    expect(page.text()).toContain('选择营业员')
  })
})
