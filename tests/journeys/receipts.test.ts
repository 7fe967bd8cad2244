import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { stock } from '../../server/sandbox/engine/stock'
import { startPrintService } from '../../server/sandbox/printService'
import type { Sheet } from '../../server/sandbox/printers/roll'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { closeBrowser, look, openDevice, signIn, startServer, tablet, tap, typeCode } from './shop'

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

const paperOf = async (id: string): Promise<Sheet[]> => {
  const printers = (await (await fetch(`${desk()}/printers`)).json()) as { id: string; sheets: Sheet[] }[]
  return printers.find((printer) => printer.id === id)!.sheets
}

/** As the print settings would be after a choice. */
function usePrinter(userCode: string, printerType: number) {
  const { world } = shop.sandbox
  const { userId } = world.accounts.find((account) => account.userCode === userCode)!
  const configs = world.keep('printConfigs', () => new Map<number, object>())
  configs.set(userId, { id: 1, printTypeId: 2, printerType, posIp: '', printerCode: 'BT:58', ticketTemplateId: 0, ticketPrintingNumber: 1, printTicketEnabled: true })
}

async function sell(page: Page, codes: string[], cash: number) {
  for (const code of codes) {
    await typeCode(page, code)
    await page.waitForTimeout(320)
  }
  await page.getByText(`共 ${codes.length} 件`).waitFor()
  await tap(page, '结算')
  await page.getByRole('button', { name: '现金' }).click()
  for (const digit of String(cash)) await page.locator('.van-key', { hasText: new RegExp(`^${digit}$`) }).click()
  await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
  await tap(page, '完成收款')
  await page.locator('.last-sale').waitFor()
}

test('receipts, kitchen tickets and labels', async () => {
  const { world } = shop.sandbox
  const plain = catalogue(world).skus.filter((sku) => sku.status && !sku.uniqueMgt && !sku.lotMgt && !sku.isCombine && !sku.serviceProductEnabled && stock(world).qty(21, sku.skuId) > 4 && sku.retailPrice < 400)
  const page = await openDevice(tablet)
  await signIn(page, shop.address, 'manager')
  usePrinter('manager', 7)
  await page.getByText('POS', { exact: true }).first().click()
  await page.getByText('1 号收银台').waitFor()
  await tap(page, '开始收银')
  await page.getByText('扫描商品开始收银').waitFor()
  await sell(page, [plain[0].barcode, plain[0].barcode, plain[5].barcode], 2000)
  await look(page, 'receipts-sold')
  await expect.poll(async () => (await paperOf('sunmi')).length, { timeout: 10_000 }).toBe(1)
  for (const [type, printer] of [[2, 'BT:58'], [3, 'handheld'], [5, 'allInOne'], [6, 'pad'], [9, 'usb']] as const) {
    usePrinter('manager', type)
    await page.reload()
    await page.getByText('扫描商品开始收银').waitFor()
    await sell(page, [plain[type].barcode, plain[type + 10].barcode], 2000)
    await expect.poll(async () => (await paperOf(printer)).length, { timeout: 20_000 }).toBe(1)
  }
  await look(page, 'receipts-sold')
  const paper = await openDevice({ viewport: { width: 2400, height: 1100 } })
  await paper.goto(`${desk()}/printers.html`)
  await paper.locator('figure').first().waitFor()
  await look(paper, 'receipts-paper')
}, 180_000)
