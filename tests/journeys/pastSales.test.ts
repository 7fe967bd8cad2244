import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import type { BrowserContextOptions, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { stock } from '../../server/sandbox/engine/stock'
import { startPrintService } from '../../server/sandbox/printService'
import { refunded, trades } from '../../server/sandbox/till/gateway'
import { orders } from '../../server/sandbox/till/orders'
import { closeBrowser, look, openDevice, phone, signIn, startServer, tablet, tap } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
let printer: ReturnType<typeof startPrintService>
const paper = () => `http://localhost:${(printer.address() as AddressInfo).port}`
beforeAll(async () => {
  shop = await startServer({ sandbox: { passwordKey: '5f'.repeat(32), pastSales: true } })
  printer = startPrintService(0)
  await once(printer, 'listening')
  process.env.PRINT_PORT = String((printer.address() as AddressInfo).port)
})
afterAll(async () => {
  shop.stop()
  printer.close()
  await closeBrowser()
})

async function openInquiry(kind: BrowserContextOptions): Promise<Page> {
  const page = await openDevice(kind)
  await signIn(page, shop.address, 'manager')
  await page.getByText('POS', { exact: true }).first().click()
  await page.getByText('1 号收银台').waitFor()
  await tap(page, '开始收银')
  await page.getByText('扫描商品开始收银').waitFor()
  await tap(page, '更多')
  await page.getByText('订单查询').click()
  return page
}

// The customer bought three pieces of the same goods last week, and returns them one by one.
test.each([
  ['phone', phone],
  ['tablet', tablet],
])("last week's sale is found by the customer's number, reprinted, and one piece refunded (%s)", async (name, kind) => {
  const { world } = shop.sandbox
  const sold = orders(world).find(({ memberMobile }) => memberMobile === '13900000001')!
  const [{ skuId, payPrice }] = sold.detailList
  const before = stock(world).qty(21, skuId)
  const { printCount } = sold
  const wallet = trades(world).find(({ number }) => number === sold.scPayList[0].out_trade_no)!
  const paidBack = refunded(wallet)
  const page = await openInquiry(kind)
  const rows = page.locator('.order-card, .app-table tbody tr')
  await rows.nth(3).waitFor()
  await look(page, `past-${name}-list`)
  await page.getByRole('searchbox').fill('13900000001')
  await page.getByRole('searchbox').press('Enter')
  await rows.filter({ hasText: sold.billCode }).click()
  await page.locator('.sold-lines').waitFor()
  await tap(page, '补打小票')
  await page.getByText('已补打').waitFor()
  const desk = await openDevice(phone)
  await desk.goto(paper())
  await desk.locator('#paper', { hasText: sold.billCode }).waitFor()
  await vi.waitFor(() => expect(sold.printCount).toBe(printCount + 1))

  await page.locator('.sold-tick').click()
  while (await page.getByLabel('减少').isEnabled()) await page.getByLabel('减少').click()
  await look(page, `past-${name}-details`)
  await tap(page, '退换货')
  await page.getByText('共 -1 件').first().waitFor()
  // The till also shows the goods that the member asked for.
  await page.getByText('不再提醒').waitFor()
  await look(page, `past-${name}-wish`)
  await tap(page, '关闭')
  await tap(page, '结算')
  await page.getByText('退回支付宝').waitFor()
  await tap(page, '完成退款')
  await page.getByRole('heading', { name: '退款成功' }).waitFor()
  expect(stock(world).qty(21, skuId)).toBe(before + 1)
  expect(refunded(wallet) - paidBack).toBe(Math.round(payPrice * 100))
})
