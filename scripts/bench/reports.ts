// Reports: from the tap to the first painted chart, 10,000 rows in one answer, and a year of all shops from the sandbox.
import { createServer } from '../../server/app'
import { signIn as ask } from '../../server/sandbox/testing'
import { closeBrowser, openDevice, phone, signIn, startServer, tap } from '../../tests/journeys/shop'
import { buildBaseline, median, slowDown, watchLongestTask, watchProcessorTime } from './_page'

const rowCount = 10_000
const slower = 4
const app = await startServer()

/** The time from the tap until an element matches the selector. */
const untilPainted = ([name, selector]: string[]) => {
  const began = performance.now()
  ;[...document.querySelectorAll('button')].find((button) => button.textContent === name)!.click()
  return new Promise<number>((resolve) => {
    const look = () =>
      document.querySelector(selector)
        ? setTimeout(() => resolve(performance.now() - began))
        : requestAnimationFrame(look)
    look()
  })
}

/** The same chart on a page of its own. */
const bareApp = await startServer({
  dist: await buildBaseline(
    'chart',
    `window.draw = async () => {
      const [{ init }, { chartOf }] = await Promise.all([import('@/components/chartLibrary'), import('@/reports/shown/charts')])
      const hours = Array.from({ length: 10 }, (_, index) => index + 9 + ':00')
      const values = hours.map((_, index) => (index * 7) % 10)
      const rate = { values, isRate: true }
      const place = document.getElementById('app')
      place.style.cssText = 'width:358px;height:220px'
      init(place).setOption(chartOf(hours, [{ name: '销售金额', values }, { name: '同比', ...rate }, { name: '环比', ...rate }], { isCurved: true, inView: 4 }))
    }`,
  ),
})
/** Stored answers of the sandbox are returned at once: its work isn't the page's. */
let answers: Record<string, string> = {}
const answerAtOnce = (storedAnswers: Record<string, string>) => {
  const { fetch } = window
  Object.assign(window, { answers: storedAnswers })
  window.fetch = async (input, init) => {
    const question = String(input).replace(/[?&]_=\d+/, '') + String(init?.body ?? '')
    if (question in storedAnswers)
      return new Response(storedAnswers[question], { headers: { 'content-type': 'application/json' } })
    const answer = await fetch(input, init)
    if (String(input).includes('/api/')) storedAnswers[question] = await answer.clone().text()
    return answer
  }
}
async function openChart() {
  const page = await openDevice({ ...phone, serviceWorkers: 'block' })
  await page.addInitScript(answerAtOnce, answers)
  await signIn(page, app.address, 'office')
  await tap(page, 'BI')
  await tap(page, '报表')
  await page.getByText('时段分析').waitFor()
  await page.waitForTimeout(1000)
  await slowDown(page, slower)
  const time = await watchProcessorTime(page)
  await page.evaluate(untilPainted, ['时段分析', '.chart svg path[stroke="#8673FF"]'])
  const chartTime = await time()
  answers = await page.evaluate(() => (window as unknown as { answers: typeof answers }).answers)
  await page.context().close()
  return chartTime
}
async function drawBare() {
  const page = await openDevice({ ...phone, serviceWorkers: 'block' })
  await page.goto(bareApp.address)
  await slowDown(page, slower)
  const time = await watchProcessorTime(page)
  await page.evaluate(async () => {
    await (window as unknown as { draw: () => Promise<void> }).draw()
    while (!document.querySelector('svg path')) await new Promise(requestAnimationFrame)
    await new Promise((resolve) => setTimeout(resolve))
  })
  const chartTime = await time()
  await page.context().close()
  return chartTime
}
await openChart()
const chartTimes: number[] = []
const bareChartTimes: number[] = []
for (let run = 0; run < 5; run++) {
  chartTimes.push(await openChart())
  bareChartTimes.push(await drawBare())
}
console.log(
  `   processor at 1/${slower}: from tap to painted chart ${median(chartTimes).toFixed(0)} ms of the page's own, the same chart without the app ${median(bareChartTimes).toFixed(0)} ms: ${(median(chartTimes) / median(bareChartTimes)).toFixed(1)} times (aim: 1.5)`,
)

const page = await openDevice({ ...phone, serviceWorkers: 'block' })
await signIn(page, app.address, 'manager')
const rows = Array.from({ length: rowCount }, (_, index) => ({
  name: `商品 ${index}`,
  actualPayamount: (rowCount - index) * 12.5,
  qty: index % 90,
  proportion: 1.5,
}))
await page.route('**/StoreEffectOverviewByBrand', (route) => route.fulfill({ json: { success: true, result: rows } }))
await page.goto(`${app.address}/#/pages/BI/StoreEnergy/StoreEnergy?shopID=11&shopName=x&parentTime=2`)
await page.locator('tbody tr, .empty').first().waitFor()
const session = await slowDown(page, slower)
await session.send('Performance.enable')
const heap = async () => {
  await session.send('HeapProfiler.collectGarbage')
  const { metrics } = await session.send('Performance.getMetrics')
  return metrics.find(({ name }) => name === 'JSHeapUsedSize')!.value / 1e6
}
const before = await heap()
const firstRowsTime = await page.evaluate(untilPainted, ['按品牌', 'tbody tr:nth-child(20)'])
const memory = (await heap()) - before
const tasks = await watchLongestTask(page)
await page.locator('.app-table').evaluate(async (element) => {
  while (element.scrollHeight - element.scrollTop - element.clientHeight > 5) {
    element.scrollTop += 4000
    await new Promise(requestAnimationFrame)
  }
})
const longest = await tasks()
console.log(
  `   ${rowCount} rows in one answer, processor at 1/${slower}: first rows after ${firstRowsTime.toFixed(0)} ms, ${memory.toFixed(0)} MB, longest task while scrolled to the end ${longest.toFixed(0)} ms of its own (aim: 100)`,
)
await closeBrowser()
app.stop()
bareApp.stop()

const fresh = createServer({ sandbox: { pastSales: true } })
const office = await ask(fresh, 'office')
const year = new Date().getFullYear() - 1
const question = { ouId: 3, startTime: `${year}-01-01T00:00:00+08:00`, endTime: `${year}-12-31T23:59:59+08:00` }
const sumTimes: number[] = []
for (const path of ['GetBiStoreTimeOuTotal', 'GetBiStoreTimeOuTotal', 'GetBiStoreTimeSlotReport']) {
  const began = performance.now()
  await office(`retailreport:BiStoreTimeSlotReport/${path}`, question)
  sumTimes.push(performance.now() - began)
}
console.log(
  `   the sandbox adds up a year of all shops in ${sumTimes[0].toFixed(0)} ms, the second time in ${sumTimes[1].toFixed(0)} ms (aim: 500); by hours, with what two other years sold, in ${sumTimes[2].toFixed(0)} ms`,
)
