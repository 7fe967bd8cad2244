// The price inquiry: from a scanned code to its price, with a back end that answers after 200 ms.
import { catalogue } from '../../server/sandbox/world/catalogue'
import { closeBrowser, openDevice, phone, signIn, startServer } from '../../tests/journeys/shop'
import { median, slowDown } from './_page'

const app = await startServer()
const page = await openDevice({ ...phone, serviceWorkers: 'block' })
await page.addInitScript(() => {
  const { fetch } = window
  window.fetch = async (input, init) => {
    if (!String(input).includes('SalePriceList')) return fetch(input, init)
    const [reply] = await Promise.all([fetch(input, init), new Promise((resolve) => setTimeout(resolve, 200))])
    return reply
  }
})
await signIn(page, app.address, 'manager')
await page.goto(`${app.address}/#/pages/mobilePOS/priceInventoryInquiry/priceInventoryInquiry`)
await page.getByText('扫描商品，查看价格和库存').waitFor()

/** From Enter to the frame that shows the goods with this code, and their price. */
const scan = (code: string) =>
  page.evaluate(async (text) => {
    const key = (name: string) =>
      (document.activeElement ?? document.body).dispatchEvent(
        new KeyboardEvent('keydown', { key: name, bubbles: true, cancelable: true }),
      )
    for (const digit of text) key(digit)
    const began = performance.now()
    key('Enter')
    const isShown = () =>
      [...document.querySelectorAll('.price-card')].some(
        (card) => card.textContent!.includes(text) && card.querySelector('.price-now'),
      )
    while (!isShown()) await new Promise(requestAnimationFrame)
    return new Promise<number>((resolve) => setTimeout(() => resolve(performance.now() - began)))
  }, code)

const codes = catalogue(app.sandbox.world)
  .skus.filter(({ status }) => status)
  .map(({ barcode }) => barcode)
for (const slower of [1, 4]) {
  await slowDown(page, slower)
  const times: number[] = []
  for (const code of codes.slice(slower * 10, slower * 10 + 15)) {
    times.push(await scan(code))
    await page.waitForTimeout(350)
  }
  console.log(
    `   processor at 1/${slower}: code to price ${median(times).toFixed(0)} ms (slowest ${Math.max(...times).toFixed(0)}), of which the back end takes 200`,
  )
}
await closeBrowser()
app.stop()
