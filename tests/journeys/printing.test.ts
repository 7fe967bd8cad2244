import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { transferOut } from '../../server/sandbox/bills/transfer'
import { billsOf } from '../../server/sandbox/engine/bills'
import { total } from '../../server/sandbox/engine/views'
import { startPrintService } from '../../server/sandbox/printService'
import { closeBrowser, look, openDevice, phone, signIn, startServer, tap } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
let printer: ReturnType<typeof startPrintService>
beforeAll(async () => {
  shop = await startServer()
  printer = startPrintService(0)
  await once(printer, 'listening')
})
afterAll(async () => {
  shop.stop()
  printer.close()
  await closeBrowser()
})

/** Prints the newest transfer on the PC with this port. */
async function print(account: string, port: number) {
  process.env.PRINT_PORT = String(port)
  const bill = billsOf(shop.sandbox.world, transferOut).at(-1)!
  const page = await openDevice(phone)
  await signIn(page, shop.address, account)
  await page.goto(`${shop.address}/#/pages/inv/transferOutOfStock/transferOutOfStockDetail?id=${bill.id}`)
  await page.locator('.bill-head', { hasText: bill.billCode }).waitFor()
  await page.getByText('更多', { exact: true }).click()
  await tap(page, '打印')
  return { page, bill }
}

test('a transfer is printed with all its pieces', async () => {
  const { port } = printer.address() as AddressInfo
  const { page, bill } = await print('office', port)
  await page.getByText('发送打印任务成功').waitFor()
  await page.goto(`http://localhost:${port}/`)
  await page.locator('#paper', { hasText: bill.billCode }).waitFor()
  expect(await page.locator('#paper td').last().textContent()).toBe(String(total(bill.lines, 'outQty')))
  await look(page, 'printed-transfer')
})

test('when the PC is off its name is shown, and the bill isn’t changed', async () => {
  const before = structuredClone(billsOf(shop.sandbox.world, transferOut))
  const { page } = await print('manager', 1)
  await page.getByRole('alertdialog').waitFor()
  await look(page, 'printing-pc-off')
  expect(await page.getByText('发送打印任务成功').count()).toBe(0)
  expect(billsOf(shop.sandbox.world, transferOut)).toEqual(before)
})
