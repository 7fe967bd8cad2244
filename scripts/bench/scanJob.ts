// A job of 3,000 lines on a handheld: opening it, and from the end of a code to its count on the screen.
import type { Page } from 'playwright-core'
import { openOwnDevice, signIn, startServer, terminal, typeCode } from '../../tests/journeys/shop'
import { median, slowDown, watchLongestTask } from './_page'

const lines = Array.from({ length: 3000 }, (_, at) => ({
  skuId: at + 1,
  productId: at >> 2,
  unitId: 1,
  batchNo: '',
  barCode: `69${10_000 + at}`,
  productCode: `QH${at >> 2}`,
  productName: '纯棉圆领上衣',
  colorName: '白',
  size: `${at % 4}`,
  sizeName: `${at % 4}`,
  specName: `白,${at % 4}`,
  specValueName: `白,${at % 4}`,
  qty: 40,
}))
const bill = { id: 7, billCode: 'BENCH', qty: 120_000, businessStatus: 0, checkTime: '2026-03-15T08:00:00' }
const kinds = [
  [
    'an arrival, counts written some at a time',
    'purchaseStockInScan',
    'ScmArrivalOrderManager',
    'QueryDataFirstTimeCreateInByApp',
  ],
  [
    'a transfer, each count written before its sound',
    'transferStockInScan',
    'InvMoveInoutManagement',
    'QueryMoveInoutData',
  ],
]

const app = await startServer()

const answer = (page: Page, address: string, result: (params: Record<string, unknown>) => object) =>
  page.route(address, async (route) => {
    const request = route.request()
    const params =
      request.method() === 'GET' ? Object.fromEntries(new URL(request.url()).searchParams) : request.postDataJSON()
    await route.fulfill({ json: { success: true, result: result(params) } })
  })

/** The time from the scanner's Enter to the frame with the count. */
async function scanOne(page: Page, code: string) {
  const duration = page.evaluate(async () => {
    const text = () => document.querySelector('.scan-work-head .count-of')!.textContent
    const before = text()
    const began = await new Promise<number>((resolve) =>
      document.addEventListener('keyup', ({ key }) => key === 'Enter' && resolve(performance.now()), true),
    )
    while (text() === before) await new Promise(requestAnimationFrame)
    return new Promise<number>((resolve) => setTimeout(() => resolve(performance.now() - began)))
  })
  await page.waitForTimeout(350)
  await typeCode(page, code)
  return duration
}

for (const [name, folder, service, list] of kinds) {
  for (const slower of [1, 4]) {
    const page = await openOwnDevice({ ...terminal, serviceWorkers: 'block' })
    await answer(page, `**/${service}/${list}`, () => ({ items: [bill], totalCount: 1 }))
    await answer(page, `**/${service}/QueryScanDtl*`, ({ skipCount, maxResultCount }) => ({
      items: lines.slice(Number(skipCount), Number(skipCount) + Number(maxResultCount)),
      totalCount: lines.length,
    }))
    await signIn(page, app.address, 'manager')
    // The first page that takes codes makes the sound ready, which takes a machine without a loudspeaker some 130 ms.
    await page.goto(`${app.address}/#/pages/inv/receiveAndInspect/receiveAndInspect`)
    await page.locator('.scan-desk').waitFor()
    await page.waitForTimeout(500)
    await page.goto(`${app.address}/#/pages/inv/inboundScanning/${folder}/${folder}List`)
    await page.locator('.bill-card').waitFor()
    await slowDown(page, slower)

    const longestWhileOpening = await watchLongestTask(page)
    // To look for it by its role reads the whole page, again and again.
    const startButton = page.locator('[data-route$="Detail"] .page-foot .main')
    const began = Date.now()
    await page.locator('.bill-card').click()
    await startButton.waitFor()
    const openTime = Date.now() - began
    await startButton.click()
    await page.locator('.scan-work-head').waitFor()
    const openingTask = await longestWhileOpening()

    const longestWhileScanning = await watchLongestTask(page)
    const times: number[] = []
    for (let run = 0; run < 15; run++) times.push(await scanOne(page, lines[(run * 397) % lines.length].barCode))
    console.log(
      `   ${name}, processor at 1/${slower}: open after ${openTime} ms, longest task ${openingTask.toFixed(0)} ms of its own; a count shows after ${median(times).toFixed(0)} ms (slowest ${Math.max(...times).toFixed(0)}), longest task ${(await longestWhileScanning()).toFixed(0)} ms (aim: under 50)`,
    )
    await page.context().close()
  }
}
app.stop()
process.exit(0)
