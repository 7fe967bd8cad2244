import type { BrowserContextOptions, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { stock } from '../../server/sandbox/engine/stock'
import { handovers } from '../../server/sandbox/till/handovers'
import { orders } from '../../server/sandbox/till/orders'
import { paymentOrders } from '../../server/sandbox/till/paymentOrders'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { closeBrowser, look, openDevice, phone, signIn, startServer, tablet, tap, terminal, typeCode } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

const shopStock = 21
const money = (amount: number) => amount.toLocaleString('en', { minimumFractionDigits: 2 })

async function openTill(kind: BrowserContextOptions) {
  const page = await openDevice(kind)
  await signIn(page, shop.address, 'manager')
  await page.getByText('POS', { exact: true }).first().click()
  await page.getByText('1 号收银台').waitFor()
  await tap(page, '开始收银')
  await page.getByText('扫描商品开始收银').waitFor()
  return page
}

/** The customer pays with this note, and gets his change. */
async function sell(page: Page, code: string, note: number) {
  await typeCode(page, code)
  await page.getByText('共 1 件').first().waitFor()
  await tap(page, '结算')
  await page.getByRole('button', { name: '现金' }).click()
  for (const digit of String(note)) await page.locator('.van-key', { hasText: new RegExp(`^${digit}$`) }).click()
  await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
  await tap(page, '完成收款')
  await page.locator('.last-sale').waitFor()
}

async function draw(page: Page) {
  const box = (await page.locator('.signature canvas').boundingBox())!
  await page.mouse.move(box.x + 40, box.y + 60)
  await page.mouse.down()
  for (let at = 0; at < 20; at++) await page.mouse.move(box.x + 40 + at * 8, box.y + 60 + Math.sin(at) * 30)
  await page.mouse.up()
}

test.each([['phone', phone], ['tablet', tablet], ['terminal', terminal]])('the evening at a till on a %s: the shift is handed over, and its drawer is one short', async (name, kind) => {
  const { world } = shop.sandbox
  handovers(world).length = paymentOrders(world).length = 0
  const [shirt, scarf] = catalogue(world).skus.filter((sku) => sku.status && !sku.uniqueMgt && !sku.lotMgt && !sku.isCombine && !sku.serviceProductEnabled && stock(world).qty(shopStock, sku.skuId) > 4 && sku.retailPrice < 400)
  const page = await openTill(kind)
  await sell(page, shirt.barcode, 900)
  await sell(page, scarf.barcode, 500)

  // What the shift took, added up from its orders alone.
  const { posShiftId, shopID, billDate } = orders(world).at(-1)!
  const day = (moment: string) => new Date(Date.parse(moment) + 8 * 3_600_000).toISOString().slice(0, 10)
  const sales = orders(world).filter((order) => order.shopID === shopID && order.posShiftId === posShiftId && day(order.billDate) === day(billDate))
  const taken = Number(sales.reduce((sum, { payamount }) => sum + Number(payamount), 0).toFixed(2))

  await tap(page, '更多')
  await tap(page, '交班')
  await page.locator('.handover-sum', { hasText: money(taken) }).waitFor()
  await page.locator('.handover-goods').first().click()
  await look(page, `handover-new-${name}`)
  await tap(page, '签名交班')
  await draw(page)
  await look(page, `handover-sign-${name}`)
  await tap(page, '完成交班')
  await page.locator('.handover-signature img').waitFor()
  await page.locator('.handover-goods').last().waitFor()
  await look(page, `handover-stored-${name}`)
  const [handover] = handovers(world)
  expect(handover.sdPosShiftHandoverPaymentDtlDtos.reduce((sum: number, { amount }: { amount: number }) => sum + amount, 0)).toBeCloseTo(taken, 2)
  expect(handover.sdPosShiftHandoverStockDtos.find(({ skuId }) => skuId === shirt.skuId)?.bookInventoryQty).toBe(stock(world).qty(shopStock, shirt.skuId))
  await tap(page, '返回')
  await page.getByRole('button', { name: '查看交班单' }).waitFor()
  await tap(page, '返回')

  await tap(page, '更多')
  await tap(page, '交班记录')
  await page.locator('.handover-card', { hasText: handover.billCode }).click()
  await page.locator('.handover-signature img').waitFor()
  await look(page, `handovers-${name}`)
  await page.getByRole('button', { name: '返回' }).first().click()
  if (name !== 'tablet') await tap(page, '返回')

  await tap(page, '更多')
  await tap(page, '班次缴款单')
  await tap(page, '新建缴款单')
  await tap(page, '添加存款账户')
  await look(page, `payment-bank-${name}`)
}, 180_000)
