import { afterEach, expect, test, vi } from 'vitest'
import { startScanInputs } from '@/scan'
import { officeUser, openPage, refused, storeUser, type Replies, type Sent } from '#test/openPage'
import './PricesPage.vue'
import './WishesPage.vue'

const service = 'SdBackorderIntentionRegistration'
const wish = {
  id: 5,
  ouId: 3,
  shopId: 11,
  shopIdName: '人民路店',
  mbCardCode: 'VIP1',
  mobile: '139',
  memberName: '王芳',
  skuId: 7,
  productName: '防风冲锋衣',
  skuSpecValue: '橙 / M',
  qty: 1,
  remark: '要 L 码',
  intentionStatus: 1,
  createdTime: '2027-01-18T02:00:00Z',
}
let page: Awaited<ReturnType<typeof openPage>>
const updates = () => page.requests.filter(({ name }) => name === `${service}/Update`).map(({ body }) => body)
afterEach(() => page.close())

test("a colleague's new remark survives switching off the reminder, and isn't overwritten unseen", async () => {
  let now = { ...wish }
  let isDown = true
  const replies: Replies = {
    [`${service}/GetAll`]: () => ({ items: [now], totalCount: 1 }),
    [`${service}/Update`]: () => (isDown ? refused('保存失败') : true),
  }
  page = await openPage('pages/Report/shortageIntention/index', { user: officeUser, replies })
  now = { ...wish, remark: '改要 XL' }
  await page.tap('修改备注')
  const text = document.querySelector<HTMLTextAreaElement>('.long-text textarea')!
  expect(text.value).toBe('要 L 码')
  await page.type('备注', '两件')
  await page.tap('保存')
  expect([document.body.textContent?.includes('改要 XL'), updates()]).toEqual([true, []])
  await page.tap('保存')
  expect(document.body.textContent).toContain('保存失败')
  expect(document.querySelector('.long-text textarea')).not.toBeNull()
  isDown = false
  await page.tap('保存')
  const { shopIdName: _shop, productName: _product, skuSpecValue: _spec, createdTime: _time, ...sent } = wish
  expect(updates().at(-1)).toEqual([{ ...sent, groupId: 0, remark: '两件' }])
  await page.tap('提醒')
  expect(updates().at(-1)).toEqual([{ ...sent, groupId: 0, remark: '改要 XL', intentionStatus: 2 }])
  // The change was saved, but the answer got lost. The reloaded list shows the saved state.
  isDown = true
  now = { ...now, intentionStatus: 2 }
  await page.tap('提醒')
  await page.settle()
  expect(document.querySelector('.wish-remind')!.textContent).toContain('不提醒')
})

test("supply prices aren't requested before a shop is chosen", async () => {
  page = await openPage('pages/Report/supplyPriceQuery/supplyPriceQuery', {
    user: officeUser,
    replies: {
      'SupplyPrice/GetAll': {
        items: [{ productName: '短款风衣', productCode: 'YM1', supperPrice: 1000.5, retailPrice: '面议' }],
        totalCount: 1,
      },
    },
  })
  await page.type('请扫码或输入商品编码、条码、唯一码', 'YM1')
  expect(page.sent('SupplyPrice/GetAll')).toEqual([])
})

test('each scan of the supply prices says whether its goods were found', async () => {
  const vibrate = vi.fn()
  Object.assign(navigator, { vibrate })
  startScanInputs()
  const items = [{ productName: '短款风衣', productCode: 'YM1', supperPrice: 1000.5, retailPrice: '面议' }]
  page = await openPage('pages/Report/supplyPriceQuery/supplyPriceQuery', {
    user: storeUser,
    storage: { CurrentShop: { id: 11, name: '人民路店', code: 'S11' } },
    replies: { 'SupplyPrice/GetAll': ({ fields }: Sent) => ({ items: fields.searchCode === 'YM1' ? items : [] }) },
  })
  for (const [code, pattern] of [
    ['YM1', 30],
    ['X', 400],
  ]) {
    window.dispatchEvent(new CustomEvent('NativeScanEvent', { detail: { code } }))
    await vi.waitFor(() => expect(vibrate.mock.calls.splice(0)).toEqual([[[pattern]]]))
  }
})
