import { once } from 'node:events'
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import type { AddressInfo } from 'node:net'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader'
import { startPrintService } from '../../server/sandbox/printService'
import type { Condition } from '../../server/sandbox/printers'
import type { Sheet } from '../../server/sandbox/printers/roll'
import {
  beginSelling,
  closeBrowser,
  look,
  openDevice,
  plainGoods,
  signIn,
  startServer,
  tablet,
  tap,
  typeCode,
} from './shop'

const wasmBinary = readFileSync(createRequire(import.meta.url).resolve('zxing-wasm/reader/zxing_reader.wasm')).buffer
prepareZXingModule({ overrides: { wasmBinary } })

let shop: Awaited<ReturnType<typeof startServer>>
let service: ReturnType<typeof startPrintService>
const desk = () => `http://localhost:${(service.address() as AddressInfo).port}`
beforeAll(async () => {
  shop = await startServer()
  service = startPrintService(0)
  await once(service, 'listening')
  process.env.PRINT_PORT = String((service.address() as AddressInfo).port)
})
afterAll(async () => {
  shop.stop()
  service.close()
  await closeBrowser()
})

async function papersOf(id: string) {
  const printers = (await (await fetch(`${desk()}/printers`)).json()) as { id: string; sheets: Sheet[] }[]
  return printers.find((printer) => printer.id === id)!.sheets.map(({ text }) => text)
}
const comesOut = (id: string, count: number) =>
  expect.poll(async () => (await papersOf(id)).length, { timeout: 30_000 }).toBe(count)
const turn = (id: string, condition: Condition) =>
  fetch(`${desk()}/printers/${id}`, { method: 'POST', body: JSON.stringify({ condition }) })

/** Goods that are in stock at the till. */
const some = (fits: (sku: { categoryName: string; productId: number }) => boolean) =>
  plainGoods(shop.sandbox.world).filter((sku) => fits(sku))

async function sell(page: Page, codes: string[]) {
  for (const code of codes) await typeCode(page, code)
  await page.getByText(`共 ${codes.length} 件`).waitFor()
  await tap(page, '结算')
  await page.getByRole('button', { name: '现金' }).click()
  for (const digit of '2000') await page.locator('.van-key', { hasText: new RegExp(`^${digit}$`) }).click()
  await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
  await tap(page, '完成收款')
  await page.locator('.last-sale').waitFor()
}

/** Opens the print settings from the till, chooses a printer, and returns to the till. */
async function choosePrinter(page: Page, type: string, more = async () => {}) {
  await tap(page, '更多')
  await page.getByRole('button', { name: '打印设置' }).click()
  await page.getByRole('button', { name: /^打印方式/ }).click()
  await tap(page, type)
  await more()
  await tap(page, '保存')
  await page.getByText('保存成功').waitFor()
  await look(page, `receipts-settings-${type}`)
  await tap(page, '返回')
}

test('receipts print on every kind of printer, even after one was off, and the kitchen gets tickets', async () => {
  const page = await openDevice(tablet)
  await signIn(page, shop.address, 'manager')
  await beginSelling(page)

  await choosePrinter(page, '商米收银机内置打印')
  const [reduced] = some(({ productId }) => productId === 1005)
  const [shirt] = some(({ productId }) => productId === 1001)
  await sell(page, [shirt.barcode, shirt.barcode, reduced.barcode])
  await comesOut('sunmi', 1)
  const [receipt] = await papersOf('sunmi')
  const shown = (await page.locator('.last-sale').textContent())!.replaceAll(',', '')
  const [total, change] = [/收款成功 ¥([\d.]+)/, /找零 ¥([\d.]+)/].map((amount) => amount.exec(shown)![1])
  expect([total, change]).toEqual(['457.00', '1543.00'])
  for (const text of [`应收 :${total}`, `优惠 :30.00`, `找零金额 :${change}`, shirt.skuName])
    expect(receipt).toContain(text)

  // The customer's phone scans the code on the paper, and opens the receipt.
  const paper = await openDevice({ viewport: { width: 2600, height: 1300 }, deviceScaleFactor: 2 })
  await paper.goto(`${desk()}/printers.html`)
  const [code] = await readBarcodes(await paper.locator('#sunmi figure').screenshot())
  expect(await (await fetch(code.text)).text()).toContain(total)

  await turn('sunmi', 'off')
  await sell(page, [shirt.barcode])
  await page.getByText('小票没有打印').waitFor({ timeout: 40_000 })
  await look(page, 'receipts-failed')
  await turn('sunmi', 'on')
  await tap(page, '重新打印')
  await comesOut('sunmi', 2)

  const drinks = some(({ categoryName }) => categoryName === '饮品').slice(0, 2)
  await sell(
    page,
    [drinks[0], drinks[0], drinks[1]].map(({ barcode }) => barcode),
  )
  await comesOut('192.168.1.70', 3)
  expect((await papersOf('192.168.1.70')).map((label) => /\d\/3/.exec(label)?.[0])).toEqual(['3/3', '2/3', '1/3'])
  const [ticket] = await papersOf('192.168.1.61')
  for (const { productName } of drinks) expect(ticket).toContain(productName)
  await comesOut('sunmi', 3)

  const others: [type: string, printer: string, more?: () => Promise<void>][] = [
    ['usb打印(通用)', 'pad'],
    ['PDA一体机打印', 'handheld'],
    ['一体机(迈宝乐)', 'allInOne'],
    ['汉印打印机USB版', 'usb'],
    ['汉印打印机网络版', '192.168.1.60', () => page.getByLabel('打印机IP').last().fill('192.168.1.60')],
    [
      '蓝牙打印',
      'BT:58',
      async () => {
        await page.getByRole('button', { name: /^蓝牙打印机/ }).click()
        await tap(page, '搜索蓝牙设备')
        await page.getByRole('button', { name: '蓝牙小票机' }).click()
        await page.getByText('蓝牙连接成功').waitFor()
        await look(page, 'receipts-bluetooth')
        await tap(page, '返回')
      },
    ],
  ]
  for (const [type, printer, more] of others) {
    await choosePrinter(page, type, more)
    await tap(page, '补打')
    await comesOut(printer, 1)
    for (const { productName } of drinks) expect((await papersOf(printer))[0]).toContain(productName)
  }
  await paper.reload()
  await paper.locator('figure').first().waitFor()
  await look(paper, 'receipts-paper')
})
