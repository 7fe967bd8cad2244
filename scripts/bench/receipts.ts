// Receipts: from the created order to the printer's first call, and one of 200 lines on each kind of printer.
import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import { stock } from '../../server/sandbox/engine/stock'
import { startPrintService } from '../../server/sandbox/printService'
import { orders } from '../../server/sandbox/till/orders'
import {
  closeBrowser,
  openDevice,
  phone,
  plainGoods,
  signIn,
  startServer,
  tap,
  typeCode,
} from '../../tests/journeys/shop'
import { median, slowDown, watchLongestTask } from './_page'

const app = await startServer()
const printers = startPrintService(0)
await once(printers, 'listening')
const { port } = printers.address() as AddressInfo
process.env.PRINT_PORT = String(port)
const { world } = app.sandbox
const sku = plainGoods(world)[0]
const configs = world.keep('printConfigs', () => new Map<number, object>())
const { userId } = world.accounts.find(({ userCode }) => userCode === 'manager')!

interface Network {
  delay: number
  created: number
  firstCall: number
}
const page = await openDevice({ ...phone, serviceWorkers: 'block' })
await page.addInitScript(() => {
  const { fetch } = window
  const network: Network = { delay: 0, created: 0, firstCall: 0 }
  Object.assign(window, { network })
  window.fetch = async (input, init) => {
    const address = String(input)
    if (network.delay && address.includes('/api/')) await new Promise((resolve) => setTimeout(resolve, network.delay))
    const reply = await fetch(input, init)
    if (address.includes('SdPosOrder/Create')) network.created = performance.now()
    return reply
  }
})
const answerAfter = (delay: number) =>
  page.evaluate((time) => void ((window as unknown as { network: Network }).network.delay = time), delay)

async function openTill(printerType: number) {
  configs.set(userId, {
    id: 1,
    printTypeId: 2,
    printerType,
    posIp: '192.168.1.60',
    printerCode: 'BT:58',
    ticketTemplateId: 0,
    printTicketEnabled: true,
  })
  await page.reload()
  await page.getByText('扫描商品开始收银').waitFor()
  // The app's own calls go through the shell's plug-in.
  await page.evaluate(() => {
    const { network, nativeShell } = window as unknown as {
      network: Network
      nativeShell: { plugins: Record<string, Record<string, (...args: unknown[]) => unknown>> }
    }
    const plugin = nativeShell.plugins.PosPrinterModule
    nativeShell.plugins.PosPrinterModule = new Proxy(
      {},
      {
        get:
          (_target, method: string) =>
          (...args: unknown[]) => {
            network.firstCall ||= performance.now()
            return plugin[method](...args)
          },
      },
    )
  })
}

async function sell() {
  await typeCode(page, sku.barcode)
  await page.getByText('共 1 件').waitFor()
  await tap(page, '结算')
  await page.getByRole('button', { name: '现金' }).click()
  await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
  await tap(page, '完成收款')
  await page.locator('.last-sale').waitFor()
}
const countPapers = async (id: string): Promise<number> =>
  ((await (await fetch(`http://localhost:${port}/printers`)).json()) as { id: string; sheets: object[] }[]).find(
    (printer) => printer.id === id,
  )!.sheets.length
async function waitForPapers(id: string, count: number) {
  while ((await countPapers(id)) < count) await new Promise((resolve) => setTimeout(resolve, 100))
}

await signIn(page, app.address, 'manager')
await page.getByText('POS', { exact: true }).first().click()
await page.getByText('1 号收银台').waitFor()
await tap(page, '开始收银')
await page.getByText('扫描商品开始收银').waitFor()
stock(world).apply([{ stockId: 21, skuId: sku.skuId, batchNo: '', qty: 50, codes: [] }], { mayBeShort: true })

const times: number[] = []
for (let run = 1; run <= 3; run++) {
  await openTill(7)
  await answerAfter(200)
  await sell()
  await waitForPapers('sunmi', run)
  const { created, firstCall } = await page.evaluate(() => (window as unknown as { network: Network }).network)
  times.push(firstCall - created)
}
console.log(
  `   answers after 200 ms: from the created order to the printer's first call ${median(times).toFixed(0)} ms`,
)

for (const [name, printerType, id] of [
  ['Sunmi roll', 7, 'sunmi'],
  ['network', 8, '192.168.1.60'],
  ['USB', 6, 'pad'],
  ['handheld', 3, 'handheld'],
  ['all-in-one', 5, 'allInOne'],
  ['Bluetooth', 2, 'BT:58'],
] as const) {
  await openTill(printerType)
  await sell()
  const paperCount = await countPapers(id)
  await waitForPapers(id, printerType === 7 ? paperCount : 1)
  await slowDown(page, 4)
  const figures: string[] = []
  // A receipt of one line shows how fast the machine itself is now.
  for (const lines of [1, 200]) {
    const order = orders(world).at(-1)!
    order.detailList = Array.from({ length: lines }, () => order.detailList[0])
    const longest = await watchLongestTask(page)
    const [began, count] = [Date.now(), await countPapers(id)]
    await tap(page, '补打')
    await waitForPapers(id, count + 1)
    figures.push(
      `${lines} lines: longest task ${(await longest()).toFixed(0)} ms, on paper after ${((Date.now() - began) / 1000).toFixed(1)} s`,
    )
  }
  console.log(
    `   processor at 1/4, ${name}: ${figures.join('; ')} (aim: under 50 ms, without the browser's clean-up of memory)`,
  )
  await slowDown(page, 1)
}
await closeBrowser()
app.stop()
printers.close()
