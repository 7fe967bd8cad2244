import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { onlineOrders } from '../../server/sandbox/bills/onlineOrder'
import type { OnlineOrder } from '../../server/sandbox/bills/onlineTypes'
import { stock } from '../../server/sandbox/engine/stock'
import { startPrintService } from '../../server/sandbox/printService'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { goods } from '../../server/sandbox/world/goods'
import { closeBrowser, look, openDevice, phone, signIn, startServer, tablet, tap, typeCode } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
let printer: ReturnType<typeof startPrintService>
beforeAll(async () => {
  printer = startPrintService(0)
  await once(printer, 'listening')
  process.env.PRINT_PORT = String((printer.address() as AddressInfo).port)
})
afterAll(async () => {
  shop.stop()
  printer.close()
  await closeBrowser()
})

test.each([
  ['phone', phone],
  ['tablet', tablet],
])('online orders are shipped, picked up or rejected on a %s', async (name, kind) => {
  shop = await startServer()
  const { world } = shop.sandbox
  const [offered, hidden, packed] = [
    (order: OnlineOrder) => order.lines.length === 3,
    (order: OnlineOrder) => order.platformId === 4,
    (order: OnlineOrder) => order.isReviewed && !order.isShipped,
  ].map((wanted) => onlineOrders(world).find(wanted)!)
  const pieces = (order: OnlineOrder) =>
    order.lines.reduce((sum, line) => sum + stock(world).qty(order.deliveryStockId, line.skuId), 0) -
    stock(world).qty(order.deliveryStockId, order.lines[1].skuId)
  const before = pieces(offered)

  const page = await openDevice(kind)
  await signIn(page, shop.address, 'manager')
  await page.goto(`${shop.address}/#/pages/inv/index/index`)
  await page.locator('.menu-tiles .tile', { hasText: '发货单' }).click()
  const card = (order: OnlineOrder) => page.locator('.bill-card', { hasText: order.billCode })
  await card(hidden).filter({ hasText: '******' }).waitFor()
  await look(page, `online-list-${name}`)

  await card(offered).click()
  await page.locator('.bill-head', { hasText: offered.billCode }).waitFor()
  await tap(page, '接单')
  await tap(page, '物流公司')
  await tap(page, '迅达物流')
  await tap(page, '获取面单')
  await page.getByLabel('运单号').waitFor()
  await expect.poll(() => offered.waybillCode).toMatch(/^XD/)
  await look(page, `online-note-${name}`)

  await tap(page, '复核')
  await page.locator('.scan-desk', { hasText: offered.billCode }).waitFor()
  const [shirt, , coat] = offered.lines.map((line) => catalogue(world).sku(line.skuId))
  const piece = goods(world).uniqueCodes.find(
    (code) => code.skuId === coat.skuId && code.stockId === offered.deliveryStockId,
  )!
  for (const [code, answer] of [
    [shirt.barcode, shirt.productName],
    [shirt.barcode, shirt.productName],
    [coat.barcode, '只能扫描唯一码'],
    [coat.barcode1, '只能扫描唯一码'],
    [shirt.barcode, '已经够了'],
    [piece.productUniqueCode, coat.productName],
  ]) {
    await typeCode(page, code)
    await page.locator('.scan-answer', { hasText: answer }).filter({ hasText: code }).waitFor()
  }
  await look(page, `online-check-${name}`)
  expect(offered.lines.map((line) => line.checkQty)).toEqual([1, 1, 1])
  await tap(page, '复核完成')
  await tap(page, '继续')
  await page.getByText('订单数量为3，复核数量为3').waitFor()
  await tap(page, '完成')

  await page.locator('.bill-head', { hasText: '已发货' }).waitFor()
  expect([offered.isShipped, before - pieces(offered)]).toEqual([true, 3])
  await tap(page, '打印')
  await expect.poll(() => offered.printCount, { timeout: 10_000 }).toBe(1)
  await look(page, `online-sent-${name}`)
  if (name === 'phone') await page.goBack()
  await page.getByRole('tab', { name: '已发货' }).click()
  await card(offered).waitFor()

  await page.getByRole('tab', { name: '等待发货' }).click()
  await page.getByRole('tab', { name: '已复核' }).click()
  await card(packed).click()
  await page.locator('.bill-head', { hasText: packed.billCode }).waitFor()
  await page.getByRole('textbox', { name: '提货码' }).fill('123456')
  await tap(page, '提货')
  await page.getByText('提货码不正确').waitFor()
  await look(page, `online-pickup-${name}`)
  await page.getByRole('textbox', { name: '提货码' }).fill(packed.pickupCode)
  await tap(page, '提货')
  await page.locator('.bill-head', { hasText: '已发货' }).waitFor()

  if (name === 'phone') await page.goBack()
  await page.getByRole('tab', { name: '未复核' }).click()
  await card(hidden).click()
  await page.locator('.bill-head', { hasText: hidden.billCode }).waitFor()
  await tap(page, '拒单')
  await look(page, `online-reject-${name}`)
  await tap(page, '库存不足')
  await page.getByText('已拒单').first().waitFor()
  expect(hidden.dispatchStatus).toBe(3)
  if (name === 'phone') shop.stop()
})
