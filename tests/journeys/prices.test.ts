import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { stock } from '../../server/sandbox/engine/stock'
import { startPrintService } from '../../server/sandbox/printService'
import type { Sheet } from '../../server/sandbox/printers/roll'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { printedLabels } from '../../server/sandbox/world/printTemplates'
import { beginSelling, closeBrowser, look, openDevice, phone, signIn, startServer, tap, typeCode } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
let printer: ReturnType<typeof startPrintService>
const desk = () => `http://localhost:${(printer.address() as AddressInfo).port}`
beforeAll(async () => {
  shop = await startServer()
  printer = startPrintService(0)
  await once(printer, 'listening')
  process.env.PRINT_PORT = String((printer.address() as AddressInfo).port)
})
afterAll(async () => {
  shop.stop()
  printer.close()
  await closeBrowser()
})

async function labels() {
  const printers = (await (await fetch(`${desk()}/printers`)).json()) as { id: string; sheets: Sheet[] }[]
  return printers.find(({ id }) => id === 'BT:60')!.sheets.map(({ text }) => text)
}

test('a price check at the till shows price and stock, and prints two price labels', async () => {
  const { world } = shop.sandbox
  const sku = catalogue(world).skus.find(
    (one) => one.status && !one.isCombine && !one.serviceProductEnabled && stock(world).qty(21, one.skuId) > 4,
  )!
  const page = await openDevice(phone)
  await signIn(page, shop.address, 'manager')
  await beginSelling(page)
  await tap(page, '更多')
  await tap(page, '价格库存查询')
  await page.getByText('扫描商品，查看价格和库存').waitFor()
  await look(page, 'prices-empty')

  await typeCode(page, '6900000000000')
  await page.getByText('没有找到 6900000000000').waitFor()
  await typeCode(page, sku.barcode)
  const card = page.locator('.price-card', { hasText: sku.productName })
  await card.locator('.price-now', { hasText: String(sku.retailPrice) }).waitFor()
  await card
    .locator('.price-stock dd', { hasText: `${sku.sizeName} ${stock(world).qty(21, sku.skuId)}` })
    .first()
    .waitFor()
  await look(page, 'prices-found')

  await card.getByRole('button', { name: '增加' }).click()
  await tap(page, '打印 2 张')
  await look(page, 'prices-printer')
  await page.getByText('暂未连接蓝牙设备').click()
  await tap(page, '搜索蓝牙设备')
  await page.getByText('蓝牙条码机').click()
  await page.getByText('蓝牙连接成功').waitFor()
  await tap(page, '返回')
  await page.getByRole('dialog').getByRole('button', { name: '打印 2 张' }).click()
  await page.getByText('打印完成').waitFor()
  const papers = await labels()
  expect(papers).toHaveLength(2)
  expect(papers[0]).toContain(sku.barcode)
  expect(papers[0]).toContain(String(sku.retailPrice))
  await expect.poll(() => printedLabels(world)).toMatchObject([{ barcode: sku.barcode, printQty: 2, type: 2 }])
  const paper = await openDevice(phone)
  await paper.goto(`${desk()}/printers.html`)
  await paper.getByText('蓝牙条码机').waitFor()
  await look(paper, 'prices-labels')
})
