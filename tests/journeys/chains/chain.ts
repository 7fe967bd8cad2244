import type { Page } from 'playwright-core'
import { onTestFinished } from 'vitest'
import { stock } from '../../../server/sandbox/engine/stock'
import type { World } from '../../../server/sandbox/world'
import { catalogue } from '../../../server/sandbox/world/catalogue'
import { startServer, tap, typeCode } from '../shop'

/** Starts a server with a chain of another trade than the demo chain, for one test. */
export async function openChain(chain: string) {
  const { address, sandbox, stop } = await startServer({ sandbox: { chain } })
  onTestFinished(() => void stop())
  return { address, world: sandbox.world }
}

/** A SKU of the goods with this name, in a colour and size that is in stock in the shop, if there is any. */
export function skuOf(world: World, name: string) {
  const skus = catalogue(world).skus.filter(({ skuName }) => skuName.startsWith(name))
  return skus.find(({ skuId }) => stock(world).qty(21, skuId) > 0) ?? skus[0]
}

/** Reduces the shop's stock of these goods, or of their batch, to one piece. */
export function leaveOne(world: World, skuId: number, batchNo = '') {
  const qty = 1 - stock(world).qty(21, skuId, { batchNo })
  stock(world).apply([{ stockId: 21, skuId, batchNo, qty, codes: [] }])
}

export const pieces = (page: Page, count: number) => page.locator('.cart-sum', { hasText: `共 ${count} 件` }).waitFor()
export const due = (page: Page, amount: string) => page.locator('.cart-sum > .money', { hasText: amount }).waitFor()

/** The dialog that asks who sells, which the till shows if the user who opens it isn't a seller. */
export const whoSells = (page: Page) => page.getByRole('dialog', { name: '选择营业员' })

/** Opens a tile of the till's menu. */
export async function more(page: Page, name: string | RegExp) {
  await tap(page, '更多')
  await page.getByRole('button', { name, exact: true }).click()
}

export async function hold(page: Page) {
  await more(page, /^挂单/)
  await tap(page, '挂单')
  await pieces(page, 0)
}

/** Checks that a piece is refused, and that the list of refused codes says what can be done about it. */
export async function isRefused(page: Page, advice: string) {
  await tap(page, '1 个条码没有计入')
  await page.locator('.refused-codes', { hasText: advice }).waitFor()
  await tap(page, '知道了')
}

export async function payCash(page: Page) {
  await tap(page, '结算')
  await page.getByRole('button', { name: '现金' }).click()
  await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
  await tap(page, '完成收款')
  await page.locator('.last-sale').waitFor()
}

/** Returns the only piece of this receipt, which the customer has brought. */
export async function takeBack(page: Page, billCode: string) {
  await typeCode(page, billCode)
  await tap(page, '打开这张订单')
  await page.locator('.sold-tick').click()
  await tap(page, '退换货')
  await pieces(page, -1)
  await tap(page, '结算')
  await tap(page, '完成退款')
  await page.getByRole('heading', { name: '退款成功' }).waitFor()
  await tap(page, '确定')
}
