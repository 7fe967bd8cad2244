// An order of forty zones and 30,000 counted lines: opened, totalled, and submitted.
import type { Page } from 'playwright-core'
import { stockcount } from '../../server/sandbox/bills/stockcount'
import { billsOf } from '../../server/sandbox/engine/bills'
import { closeBrowser, openDevice, signIn, startServer, terminal } from '../../tests/journeys/shop'
import { slowDown, watchTasks } from './_page'

const zones = Array.from({ length: 40 }, (_, index) => `Z${index + 1}`)
const linesOfZone = 750

const app = await startServer()
const order = billsOf(app.sandbox.world, stockcount).find((bill) => bill.firstCheckStatus === 0)!
order.zoning = true

const lineOf = (sku: number) => ({
  skuId: sku, skuCode: `QH${sku}-1-M`, barcode: `69${sku * 7919}`, productId: sku >> 3, productCode: `QH${sku >> 3}`, productName: '纯棉圆领上衣',
  specName: '白 / M', brandId: 1, categoryId: 1, retailPrice: 129, firstQty: 2, invQty: 1, batchNo: '', uniqueMgt: false, lotMgt: false,
})

/** Leaves lines as the scan page does when it is reloaded, and lets it write them. */
async function count(page: Page, some: string[]) {
  const changes = some.flatMap((locationCode) =>
    Array.from({ length: linesOfZone }, (_, index) => ({
      line: lineOf(zones.indexOf(locationCode) * linesOfZone + index + 1), place: { billCode: order.billCode, locationCode, groupId: 1 }, cause: 'scan', gone: false,
    })),
  )
  const config = { isLocalDatabase: true, isZoning: true, billCode: order.billCode, locationCode: some[0], qtyKey: 'firstQty', outOuId: 3 }
  await page.evaluate(
    ([changes, config]) => {
      sessionStorage.setItem('unwrittenLines', `{"at":${Date.now()},"changes":${changes}}`)
      sessionStorage.setItem('fastConfig', config)
    },
    [JSON.stringify(changes), JSON.stringify(config)],
  )
  await page.goto(`${app.address}/#/pages/inv/offlineScan/offlineScan`)
  await page.getByText('1,500 件').waitFor()
  await page.goBack()
}

for (const slower of [1, 4]) {
  const page = await openDevice({ ...terminal, serviceWorkers: 'block' })
  // The network's time is not ours: the back end takes a page at once.
  await page.addInitScript(() => {
    const { fetch } = window
    window.fetch = async (input, init) =>
      String(input).endsWith('InvStockcountManagement/AppUpdate') ? Response.json({ success: true, result: null }) : fetch(input, init)
  })
  await signIn(page, app.address, 'manager')
  for (let at = 0; at < zones.length; at += 8) await count(page, zones.slice(at, at + 8))

  await slowDown(page, slower)
  const longest = await watchTasks(page)
  const figures: string[] = []
  async function measure(name: string, work: () => Promise<unknown>) {
    await page.evaluate(() => Object.assign((window as unknown as { seen: object }).seen, { longest: 0 }))
    const start = performance.now()
    await work()
    const time = performance.now() - start
    const task = await longest()
    figures.push(`${name} ${time.toFixed(0)} ms, longest task ${task ? task.toFixed(0) : 'under 50'} ms`)
  }

  const route = 'pages/inv/stocktakingOrder/stocktakingOrderDetail/stocktakingOrderDetail'
  await measure('open', async () => {
    await page.evaluate((address) => void (location.hash = address), `/${route}?id=${order.id}&billCode=${order.billCode}&type=2`)
    await page.getByText('60,000').waitFor()
  })
  await measure('total of a zone', async () => {
    await page.getByText('Z7', { exact: true }).click()
    await page.getByText('750 SKU').waitFor()
  })
  await measure('submission in 60 pages', async () => {
    await page.getByRole('button', { name: '提交' }).click()
    await page.getByRole('button', { name: /^覆盖/ }).click()
    await page.getByRole('button', { name: '确定' }).click()
    await page.getByText('冻结成功').waitFor({ timeout: 120_000 })
  })
  console.log(`   processor at 1/${slower} (aim: tasks under 50 ms):\n      ${figures.join('\n      ')}`)
  await page.context().close()
}
await closeBrowser()
app.stop()
