import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import { afterAll, expect, onTestFinished, test } from 'vitest'
import { startPrintService } from '../../../server/sandbox/printService'
import type { Sheet } from '../../../server/sandbox/printers/roll'
import { tillRules } from '../../../server/sandbox/rules/till'
import { promotion, promotions } from '../../../server/sandbox/till/promotions/activities'
import { closeBrowser, look, openDevice, openTill, signIn, tablet, tap, typeCode } from '../shop'
import { openChain, pieces, skuOf, whoSells } from './chain'

afterAll(closeBrowser)

/** Starts the shop's printers. Returns a function that reads the tickets printed at the bar. */
async function startPrinters() {
  const service = startPrintService(0)
  onTestFinished(() => void service.close())
  await once(service, 'listening')
  const { port } = service.address() as AddressInfo
  process.env.PRINT_PORT = String(port)
  return async () => {
    const all = (await (await fetch(`http://localhost:${port}/printers`)).json()) as { id: string; sheets: Sheet[] }[]
    return all.find(({ id }) => id === '192.168.1.61')!.sheets.map(({ text }) => text)
  }
}

test('a café sale asks who sells, offers a promotion before the pickup code, and is paid by code', async () => {
  const ticketsOfBar = await startPrinters()
  const { address, world } = await openChain('a café')
  promotions(world).push(promotion(611, '整单满 30 减 5', { activityTypeId: 2, threshold: { from: 30, less: 5 } }))
  const [coffee, cake] = ['美式咖啡 热', '栗子蛋糕'].map((name) => skuOf(world, name).barcode)
  const rules = tillRules(world)

  const page = await openDevice(tablet)
  await signIn(page, address, 'manager')
  await openTill(page, '2 号收银台')
  await whoSells(page).waitFor()
  await page.locator('.sheet-mask').click({ position: { x: 5, y: 200 } })
  await look(page, 'cafe-who-sells')
  await whoSells(page).getByRole('button', { name: /^林晓/ }).click()
  await page.getByText('林晓 · 人民路店').waitFor()

  await typeCode(page, coffee)
  await pieces(page, 1)
  // Checks out right after the last piece. A second later the offer would have been known anyway: a tap may take as long.
  await typeCode(page, cake)
  await page.getByRole('button', { name: '结算', exact: true }).dispatchEvent('click')
  await page.getByText('整单有活动可选').waitFor()
  await look(page, 'cafe-offer')
  await tap(page, '结算')
  await page.getByRole('textbox', { name: '取餐码' }).fill('A7')
  await tap(page, '确定')
  await page.getByRole('button', { name: '支付宝' }).click()
  await typeCode(page, '280000000000000001')
  await page.locator('.last-sale').waitFor()
  await look(page, 'cafe-sold')
  await expect.poll(ticketsOfBar).toEqual([expect.stringMatching(/美式咖啡\s+热/)])
  expect(rules.made()).toMatchObject([{ employeeName: '林晓', ticketNo: 'A7', qty: 2 }])
  expect(rules.faults()).toEqual([])
})
