import type { BrowserContextOptions, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { heldQty, holds } from '../../server/sandbox/till/holds'
import { orders } from '../../server/sandbox/till/orders'
import {
  beginSelling,
  closeBrowser,
  look,
  openDevice,
  phone,
  plainGoods,
  signIn,
  startServer,
  tablet,
  tap,
  typeCode,
} from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => {
  shop = await startServer()
})
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

const stockId = 21
const cheapGoods = () => {
  const { world } = shop.sandbox
  return plainGoods(world).filter((sku) => sku.retailPrice < 400)
}

async function openTill(kind: BrowserContextOptions, account: string) {
  const page = await openDevice(kind)
  await signIn(page, shop.address, account)
  if (account === 'area') await page.getByText('人民路店').last().click()
  await beginSelling(page)
  return page
}

async function typeNumber(page: Page, text: string) {
  for (const key of text)
    await page.locator('.van-key', { hasText: key === '.' ? /^\.$/ : new RegExp(`^${key}$`) }).click()
  await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
}

test('a temporary cashier may not change a price', async () => {
  const page = await openTill(phone, 'area')
  // A message about changed prices comes first.
  await page.getByRole('dialog', { name: '变价通知' }).getByRole('button', { name: '关闭' }).click()
  await typeCode(page, cheapGoods()[0].barcode)
  await page.getByRole('button', { name: /^改价/ }).click()
  await page.getByText('您没有改价权限').waitFor()
  await look(page, 'price-refused')
})

const pieces = (page: Page, count: number) => page.getByText(`共 ${count} 件`).waitFor()
const due = (page: Page, amount: string) => page.locator('.cart-sum', { hasText: amount }).waitFor()

async function payCash(page: Page) {
  await tap(page, '结算')
  await page.getByRole('button', { name: '现金' }).click()
  await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
  await tap(page, '完成收款')
  await page.locator('.last-sale').waitFor()
}

test('a held order keeps its lowered price during another sale and a reload, and is then paid', async () => {
  const { world } = shop.sandbox
  const [shirt, scarf] = cheapGoods()
  const free = holds(world).length
  const page = await openTill(tablet, 'manager')
  const [screen] = await Promise.all([
    page.waitForEvent('popup'),
    page
      .getByRole('button', { name: '更多', exact: true })
      .click()
      .then(() => page.getByRole('button', { name: '客显屏' }).click()),
  ])
  await screen.getByText('请添加商品').waitFor()
  await look(screen, 'customer-empty')
  const customerReads = (amount: string) => screen.locator('.due', { hasText: amount }).waitFor()

  await typeCode(page, shirt.barcode)
  await customerReads(String(shirt.retailPrice))
  await page.getByRole('button', { name: /^改价/ }).click()
  await page.locator('.number-pad .van-key').first().waitFor()
  await look(page, 'price-entry')
  await typeNumber(page, '88.8')
  await due(page, '88.80')
  await customerReads('88.80')
  await look(screen, 'customer-cart')

  await page.getByRole('button', { name: '更多', exact: true }).click()
  await page.getByRole('button', { name: /^挂单/ }).click()
  await page.getByText('确定进行挂单操作').waitFor()
  await look(page, 'hold-question')
  await tap(page, '挂单')
  await pieces(page, 0)
  await screen.getByText('请添加商品').waitFor()
  expect(heldQty(world, { skuId: shirt.skuId, stockId, billCode: '' })).toBe(1)

  await typeCode(page, scarf.barcode)
  await customerReads(String(scarf.retailPrice))
  await payCash(page)
  await screen.getByText('请添加商品').waitFor()
  await page.reload()
  await page.locator('.hover-menu', { hasText: String(free + 1) }).click()
  await page.getByPlaceholder('请输入单号会员姓名卡号').waitFor()
  await page.locator('.held-order').first().waitFor()
  await look(page, 'held-orders')
  await page.locator('.held-order', { hasText: '88.80' }).click()
  await due(page, '88.80')
  await customerReads('88.80')
  await page.locator('.hover-menu', { hasText: String(free) }).waitFor()
  await look(page, 'recalled')
  await payCash(page)
  expect(holds(world)).toHaveLength(free)
  await tap(page, '返回')
  await screen.locator('.type2 .pictures .now').waitFor()
  await look(screen, 'customer-pictures')
  expect(orders(world).map(({ payamount }) => Number(payamount))).toEqual([scarf.retailPrice, 88.8])
})
