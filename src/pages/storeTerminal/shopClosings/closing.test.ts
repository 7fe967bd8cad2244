import { afterEach, expect, test, vi } from 'vitest'
import { noConnection, openPage, refused, type Replies } from '#test/openPage'
import './ClosingPage.vue'

const shops = (more: Record<number, string>): Replies => ({
  'ShopManagement/Get': ({ fields }: { fields: Record<string, unknown> }) => {
    const shopName = { 11: '一店', ...more }[Number(fields.id)]
    return shopName ? { id: fields.id, ouId: 3, shopName } : refused('您没有这家店铺的权限')
  },
})
let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())

test.each([
  ['with its name', '二店', { 12: '二店' }],
  ['also to users who may not see that shop', '-', {}],
])('the row for the shop that takes over a closed one is shown %s', async (_how, shown, more) => {
  page = await openPage('pages/StoreTerminal/PropsAndMaterials/cancellingApply/cancellingApplyDetail?id=9', {
    replies: {
      ...shops(more),
      'CloseShopReqManager/Get': { id: 9, ouId: 3, shopId: 11, status: 0, transferShopId: 12, closeShopReqAtts: [] },
    },
  })
  const row = [...document.querySelectorAll('.cell')].find(({ textContent }) => textContent?.includes('转让店铺'))
  expect(row?.textContent).toBe(`转让店铺${shown}`)
})

test.each([
  ['is refused: the closing is shown without its name', refused('您没有这家店铺的权限'), '到期'],
  ['has no answer: it is asked for again', noConnection(), '重试'],
])('the request for the shop of a saved closing %s', async (_case, shop, shown) => {
  page = await openPage('pages/StoreTerminal/PropsAndMaterials/cancellingApply/cancellingApplyDetail?id=9', {
    replies: {
      'ShopManagement/Get': shop,
      'CloseShopReqManager/Get': { id: 9, ouId: 3, shopId: 11, status: 0, closeShopReason: '到期', transferShopId: 0 },
    },
  })
  const reason = document.querySelector<HTMLTextAreaElement>('textarea')?.value
  expect([page.text(), reason].join()).toContain(shown)
})

test("a closing isn't submitted until its photos are uploaded, because none can be added later", async () => {
  page = await openPage('pages/StoreTerminal/PropsAndMaterials/cancellingApply/cancellingApplyDetail?id=9', {
    replies: {
      ...shops({}),
      'CloseShopReqManager/Get': { id: 9, ouId: 3, shopId: 11, status: 0, transferShopId: 0, closeShopReqAtts: [] },
      'FileTransfer/Upload': noConnection(),
      'CloseShopReqManager/Send': { succeeded: true },
    },
  })
  const input = document.querySelector<HTMLInputElement>('input[type=file]')!
  Object.defineProperty(input, 'files', { value: [new File(['photo'], '现场.jpg')] })
  input.dispatchEvent(new Event('change'))
  await vi.waitFor(() => page.find('重试'))
  await page.tap('提交', '确定')
  expect(page.text()).toContain('还有文件没有上传')
  expect(page.sent('CloseShopReqManager/Send')).toEqual([])
})
