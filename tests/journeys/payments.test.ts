import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { stock } from '../../server/sandbox/engine/stock'
import { trades } from '../../server/sandbox/till/gateway'
import { orders } from '../../server/sandbox/till/orders'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { closeBrowser, look, openDevice, phone, signIn, startServer, tap, typeCode } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

const pieces = (page: Page, count: number) => page.getByText(`共 ${count} 件`).waitFor()
const codeOf = { pays: '280000000000000001', waits: '280000000000000002', isPoor: '280000000000000003', loses: '280000000000000004' }

test('buyers pay by phone: one takes his time, and one whose payment got no answer pays once', async () => {
  const { world } = shop.sandbox
  const shirt = catalogue(world).skus.find((sku) => sku.status && !sku.uniqueMgt && !sku.lotMgt && !sku.isCombine && !sku.serviceProductEnabled && stock(world).qty(21, sku.skuId) > 4 && sku.retailPrice > 150)!
  const page = await openDevice(phone)
  await signIn(page, shop.address, 'manager')
  await page.getByText('POS', { exact: true }).first().click()
  await tap(page, '开始收银')
  await page.getByText('扫描商品开始收银').waitFor()

  await typeCode(page, shirt.barcode)
  await pieces(page, 1)
  await tap(page, '结算')
  await page.getByRole('button', { name: '支付宝' }).click()
  await look(page, 'pay-sheet')
  await typeCode(page, codeOf.isPoor)
  await page.getByText('顾客余额不足').waitFor()
  await page.getByLabel('支付金额').fill('100')
  await typeCode(page, codeOf.waits)
  await page.getByText('等待支付').waitFor()
  await look(page, 'pay-waiting')
  const buyer = await openDevice(phone)
  await buyer.goto(`${shop.address}/sandbox/phone/`)
  await look(buyer, 'pay-phone')
  await buyer.getByRole('button', { name: '付款' }).click()
  await page.locator('.taken', { hasText: '100.00' }).waitFor()
  await look(page, 'pay-taken')
  await page.getByRole('button', { name: '现金' }).click()
  await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
  await tap(page, '完成收款')
  await page.locator('.last-sale').waitFor()
  expect(orders(world)[0].scPayList.map(({ payTypeId, amount }) => [payTypeId, amount])).toEqual([[2, 100], [0, shirt.retailPrice - 100]])

  // The buyer has paid, and the till's question got no answer.
  await typeCode(page, shirt.barcode)
  await pieces(page, 1)
  await tap(page, '结算')
  await page.getByRole('button', { name: '支付宝' }).click()
  await typeCode(page, codeOf.loses)
  await page.getByText('付款结果未知').waitFor()
  await look(page, 'pay-unknown')
  await tap(page, '确定')
  // The till is closed on it, and opened again.
  await page.reload()
  await page.getByText('结果未知').waitFor()
  await look(page, 'pay-open-trade')
  await tap(page, '查结果')
  await typeCode(page, trades(world).at(-1)!.number)
  await page.locator('.taken', { hasText: '退款' }).waitFor()
  await tap(page, '完成收款')
  await page.locator('.last-sale').waitFor()
  expect(trades(world).map(({ amount, refunds }) => [amount, refunds.length])).toEqual([[10000, 0], [shirt.retailPrice * 100, 0]])
  expect(orders(world)).toHaveLength(2)
}, 120_000)
