// From the end of a code to its line on the screen, with 1,000 lines on the scan page.
import type { Page } from 'playwright-core'
import { closeBrowser, openDevice, phone, signIn, startServer } from '../../tests/journeys/shop'
import { median, slowDown, watchLongestTask } from './_page'

const skuOf = (index: number) => ({
  skuId: index,
  skuCode: `S${index}`,
  barcode: `69${100_000 + index}`,
  productId: index,
  productCode: `P${index}`,
  productName: `纯棉圆领上衣 ${index}`,
  specName: '白 / M',
  retailPrice: 129,
  brandId: 1,
  categoryId: 1,
  supplierName: '华美制衣',
  ouIds: [3],
  uniqueMgt: false,
  lotMgt: false,
  basProductPropertyRpcDtos: [{ propertyId: 1, propertyId_PropertyName: '季节', propertyValueName: '春季' }],
})
const rows = Array.from({ length: 1000 }, (_, index) => ({
  ...skuOf(index),
  qty: 1,
  batchNo: '',
  productUniqueCode: [],
}))

/** Opens the page as a reload would, with the lines that it had. */
async function openWithLines(page: Page, address: string) {
  // The app must not be open: it keeps what it has read in memory, and writes it back when it closes.
  await page.goto(`${address}/sandbox/barcodes`)
  await page.evaluate(
    async (text) => {
      const openRequest = indexedDB.open('values', 1)
      await new Promise((resolve) => (openRequest.onsuccess = resolve))
      const transaction = openRequest.result.transaction('texts', 'readwrite')
      transaction.objectStore('texts').put(text, 'unsavedScans:bench')
      await new Promise((resolve) => (transaction.oncomplete = resolve))
      openRequest.result.close()
      sessionStorage.setItem('scanVisit', '{"id":1,"run":0}')
      sessionStorage.setItem('fastConfig', '{"outOuId":3,"isCachingData":true,"cachedDataKey":"bench"}')
    },
    JSON.stringify({ at: 1, rows }),
  )
  await page.goto(`${address}/#/pages/inv/offlineScan/offlineScan`)
  await page.getByText('1,000 件').waitFor()
}

/** The time from Enter to the frame that shows the code's line on top. */
const scan = (page: Page, code: string) =>
  page.evaluate(async (code) => {
    const key = (key: string) =>
      document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }))
    for (const digit of code) key(digit)
    const began = performance.now()
    key('Enter')
    const isShown = () => document.querySelector('.scan-line')?.textContent?.includes(code)
    while (!isShown()) await new Promise(requestAnimationFrame)
    return new Promise<number>((resolve) => setTimeout(() => resolve(performance.now() - began)))
  }, code)

const app = await startServer()
const page = await openDevice({ ...phone, serviceWorkers: 'block' })
// The network's time isn't measured, so the server answers at once.
await page.addInitScript((sku) => {
  const { fetch } = window
  window.fetch = async (input, init) => {
    if (!String(input).endsWith('SkuManagement/ScanCode')) return fetch(input, init)
    const code = JSON.parse(String(init!.body)).skuCode as string
    const id = Number(code.slice(2)) - 100_000
    return Response.json({ success: true, result: { ...sku, skuId: id, skuCode: `S${id}`, barcode: code } })
  }
}, skuOf(0))
await signIn(page, app.address, 'office')
await openWithLines(page, app.address)

for (const slower of [1, 4]) {
  await slowDown(page, slower)
  const longest = await watchLongestTask(page)
  const times = { known: [] as number[], fresh: [] as number[] }
  for (let run = 0; run < 25; run++) {
    times.known.push(await scan(page, skuOf(900 - run - slower * 100).barcode))
    await page.waitForTimeout(150)
    times.fresh.push(await scan(page, skuOf(2000 + run + slower * 100).barcode))
    await page.waitForTimeout(150)
  }
  const figure = (values: number[]) => `${median(values).toFixed(0)} ms (slowest ${Math.max(...values).toFixed(0)})`
  const task = await longest()
  console.log(
    `   processor at 1/${slower}: line that is there ${figure(times.known)}, new line ${figure(times.fresh)}, longest task ${task.toFixed(0)} ms of its own (aim: under 50)`,
  )
}
await closeBrowser()
app.stop()
