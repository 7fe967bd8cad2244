// 30,000 counted lines: an order of forty zones is opened, totalled and submitted, one without zones is counted on.
import type { Page } from 'playwright-core'
import { stockcount } from '../../server/sandbox/bills/stockcount'
import { billsOf } from '../../server/sandbox/engine/bills'
import { openOwnDevice, signIn, startServer, terminal } from '../../tests/journeys/shop'
import { slowDown, watchLongestTask } from './_page'

const zones = Array.from({ length: 40 }, (_, index) => `Z${index + 1}`)
const linesOfZone = 750
const zoneOf = (sku: number) => zones[Math.floor((sku - 1) / linesOfZone)]
const scanPage = '/pages/inv/offlineScan/offlineScan'
const batch = 6000

const app = await startServer()
const order = billsOf(app.sandbox.world, stockcount).find((bill) => bill.firstCheckStatus === 0)!
order.zoning = true

const barcodeOf = (sku: number) => `69${sku * 7919}`
const lineOf = (sku: number) => ({
  skuId: sku,
  skuCode: `QH${sku}-1-M`,
  barcode: barcodeOf(sku),
  productId: sku >> 3,
  productCode: `QH${sku >> 3}`,
  productName: '纯棉圆领上衣',
  specName: '白 / M',
  brandId: 1,
  categoryId: 1,
  retailPrice: 129,
  firstQty: 2,
  invQty: 1,
  batchNo: '',
  uniqueMgt: false,
  lotMgt: false,
})

/** Opens the scan page for lines that a reload has left unwritten, and lets it write them. */
async function count(page: Page, billCode: string, skus: number[], zoneOf: (sku: number) => string, total: string) {
  const changes = skus.map((sku) => ({
    line: lineOf(sku),
    place: { billCode, locationCode: zoneOf(sku), groupId: 1 },
    cause: 'scan',
    gone: false,
  }))
  const locationCode = zoneOf(skus[0])
  const config = {
    isLocalDatabase: true,
    isZoning: !!locationCode,
    billCode,
    locationCode,
    qtyKey: 'firstQty',
    outOuId: 3,
  }
  await page.evaluate(
    ([changes, config]) => {
      sessionStorage.setItem('unwrittenLines', `{"at":${Date.now()},"changes":${changes}}`)
      sessionStorage.setItem('fastConfig', config)
    },
    [JSON.stringify(changes), JSON.stringify(config)],
  )
  await page.goto(`${app.address}/#${scanPage}`)
  await page.getByText(`确定（${total} 件）`).waitFor()
  await page.goBack()
  await page.getByText(`确定（${total} 件）`).waitFor({ state: 'detached' })
}

const sum = (page: Page, total: string) => page.locator('.page-foot .num', { hasText: `确定（${total} 件）` })

async function scan(page: Page, sku: number, total: string) {
  await page.evaluate(
    (code) => void dispatchEvent(new CustomEvent('NativeScanEvent', { detail: { code } })),
    barcodeOf(sku),
  )
  await sum(page, total).waitFor()
}

/**
 * Presses the element that shows the text, found by its class: to read the whole page for a name, or to look what lies above a button,
 * would take the page longer than the app's own work.
 */
const press = (page: Page, elements: string, text: string | RegExp) =>
  page.locator(elements, { hasText: text }).evaluate((element: HTMLElement) => element.click())

for (const slower of [1, 4]) {
  const page = await openOwnDevice({ ...terminal, serviceWorkers: 'block' })
  // The network's time isn't measured, so the back end takes a page at once.
  await page.addInitScript(() => {
    const { fetch } = window
    window.fetch = async (input, init) =>
      String(input).endsWith('InvStockcountManagement/AppUpdate')
        ? Response.json({ success: true, result: null })
        : fetch(input, init)
  })
  await signIn(page, app.address, 'manager')
  for (let offset = 0; offset < zones.length * linesOfZone; offset += batch) {
    const skus = Array.from({ length: batch }, (_, index) => offset + index + 1)
    await count(page, order.billCode, skus, zoneOf, '1,500')
    await count(page, 'PD-LINES', skus, () => '', (2 * (offset + batch)).toLocaleString('en'))
  }

  await slowDown(page, slower)
  const figures: string[] = []
  async function measure(name: string, work: () => Promise<unknown>) {
    const longest = await watchLongestTask(page)
    const start = performance.now()
    await work()
    const time = performance.now() - start
    const task = await longest()
    figures.push(`${name} ${time.toFixed(0)} ms, longest task ${task.toFixed(0)} ms`)
  }

  const route = 'pages/inv/stocktakingOrder/stocktakingOrderDetail/stocktakingOrderDetail'
  await measure('open', async () => {
    await page.evaluate(
      (address) => void (location.hash = address),
      `/${route}?id=${order.id}&billCode=${order.billCode}&type=2`,
    )
    await page.locator('.zones-head b', { hasText: '60,000' }).waitFor()
  })
  await measure('total of a zone', async () => {
    await press(page, '.zone-tile-name', /^Z7$/)
    await page.locator('.zone-now p', { hasText: '750 SKU' }).waitFor()
  })
  // At its end one frame gives all forty zones their lock: styles (10 ms), layout (20) and painting (10), and no work
  // of the app's own.
  await measure('submission in 60 pages', async () => {
    await press(page, '.page-foot button', '提交')
    await press(page, '.submit-type', '覆盖')
    await press(page, '.sheet .page-foot button', '确定')
    await page.locator('.toast', { hasText: '冻结成功' }).waitFor({ timeout: 120_000 })
  })
  await measure('scan page', async () => {
    // What the last count has asked for is still there.
    await page.evaluate((address) => void (location.hash = address), scanPage)
    await sum(page, '60,000').waitFor()
  })
  await measure('20 scans', async () => {
    for (let scanned = 1; scanned <= 20; scanned++)
      await scan(page, scanned * 1499, (60_000 + scanned).toLocaleString('en'))
  })
  await measure('through 2,000 lines', async () => {
    const list = page.locator('.app-list').last()
    for (let screen = 0; screen < 20; screen++) {
      await list.evaluate((element) => void (element.scrollTop = element.scrollHeight))
      await page.waitForTimeout(100)
    }
  })
  console.log(`   processor at 1/${slower} (aim: tasks under 50 ms of their own):\n      ${figures.join('\n      ')}`)
  await page.context().close()
}
app.stop()
