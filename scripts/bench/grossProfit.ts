// Gross profit of 10,000 goods in one answer, with its totals.
import { closeBrowser, openDevice, phone, signIn, startServer } from '../../tests/journeys/shop'
import { median, slowDown, watchLongestTask } from './_page'

const rowCount = 10_000
const slower = 4
const app = await startServer()
const data = Array.from({ length: rowCount }, (_, index) => {
  const [income, cost] = [(rowCount - index) * 1235, (rowCount - index) * 721]
  return {
    product_id: index + 1,
    product_name: `商品 ${index}`,
    notax_amount: income / 100,
    cost_amount: cost / 100,
    ml_amount: (income - cost) / 100,
    mll: 41.62,
  }
})
const times = { first: [] as number[], loading: [] as number[], scrolling: [] as number[] }
for (let run = 0; run < 3; run++) {
  const page = await openDevice({ ...phone, serviceWorkers: 'block' })
  await signIn(page, app.address, 'office')
  await page.goto(`${app.address}/#/pages/BI/retail_gros_profit_analysis/retail_gros_profit_analysis`)
  await page.locator('tbody tr, .app-empty').first().waitFor()
  await page.route('**/RptApi/GetAll', (route) => route.fulfill({ json: { success: true, result: { data } } }))
  // The device loads its master data after a sign-in.
  await page.waitForLoadState('networkidle')
  await page.waitForTimeout(2000)
  await slowDown(page, slower)
  const whileLoading = await watchLongestTask(page)
  times.first.push(
    await page.evaluate(() => {
      const began = performance.now()
      ;[...document.querySelectorAll('button')].find(({ textContent }) => textContent?.trim() === '按商品')!.click()
      return new Promise<number>((resolve) => {
        const look = () =>
          document.querySelector('tbody')?.textContent?.includes('商品 5')
            ? setTimeout(() => resolve(performance.now() - began))
            : requestAnimationFrame(look)
        look()
      })
    }),
  )
  await page.waitForTimeout(500)
  times.loading.push(await whileLoading())
  const whileScrolled = await watchLongestTask(page)
  await page.locator('.app-table').evaluate(async (element) => {
    while (element.scrollHeight - element.scrollTop - element.clientHeight > 5) {
      element.scrollTop += 4000
      await new Promise(requestAnimationFrame)
    }
  })
  times.scrolling.push(await whileScrolled())
  await page.context().close()
}
const task = (values: number[]) => `${median(values).toFixed(0)} ms`
console.log(
  `   ${rowCount} goods in one answer, processor at 1/${slower}: first rows with their totals after ${median(times.first).toFixed(0)} ms; longest task ${task(times.loading)} until then, ${task(times.scrolling)} while scrolled to the end, of its own (aim: 100)`,
)
await closeBrowser()
app.stop()
