import { afterEach, expect, vi } from 'vitest'
import { state } from '@/store'
import { openPage, storeUser, type Replies } from './openPage'
import { login, shop } from './till'

/** The page on which a cashier sells. It is closed after each test. */
export let page: Awaited<ReturnType<typeof openPage>>
export async function openTill(replies: Replies = {}, storage: Record<string, unknown> = {}) {
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    replies: { ...shop, ...replies },
    storage: { posLogin: login, ...storage },
  })
}
/** Opens the till, and waits until it can sell or says why it can't. */
export async function open(replies?: Replies, storage?: Record<string, unknown>) {
  await openTill(replies, storage)
  await vi.waitFor(() => expect(page.text()).toMatch(/扫描商品开始收银|重试/))
}
afterEach(() => {
  vi.useRealTimers()
  page.close()
  state.salesman = null
})

export async function enter(code: string) {
  await page.type('扫描或输入条码', code)
  await page.tap('查询')
  await vi.waitFor(() => expect(page.text()).not.toContain('查询中'))
}

export const shirt = { productId: 1, skuId: 11, productName: '上衣', retailPrice: 100 }
export const sellers = [8, 9].map((id) => ({ id, employeeName: `营业员${id}`, employeeCode: `${id}` }))
/** A sale that was left open. */
export const goodsOfBefore = {
  commodityCollectionData: [{ ...shirt, seq: 1, qty: 2, payamount: 200, sdPosOrderUniqueDto: [] }],
  salesman: sellers[0],
}
