// Reports: from the tap to the first painted chart, 10,000 rows in one answer, and a year of all shops from the sandbox.
import { readdirSync } from 'node:fs'
import { createServer } from '../../server/app'
import { signIn as ask } from '../../server/sandbox/testing'
import { closeBrowser, openDevice, phone, signIn, startServer, tap } from '../../tests/journeys/shop'
import { median, slowDown, watchTasks } from './_page'

const rowCount = 10_000
const slower = 4
const app = await startServer()

/** The time until the finger has made something that fits the selector. */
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

const library = readdirSync('dist/assets').find((name) => /^chartLibrary.*\.js$/.test(name))!
const charts: number[] = []
const alone: number[] = []
for (let run = 0; run < 5; run++) {
  for (const times of [charts, alone]) {
    const page = await openDevice({ ...phone, serviceWorkers: 'block' })
    await signIn(page, app.address, 'office')
    await tap(page, 'BI')
    await tap(page, '报表')
    await page.getByText('时段分析').waitFor()
    await slowDown(page, slower)
    if (times === charts)
      times.push(await page.evaluate(untilPainted, ['时段分析', '.chart svg path[stroke="#8673FF"]']))
    else {
      times.push(
        await page.evaluate(async (address) => {
          const began = performance.now()
          const [init] = Object.values(await import(address)) as ((place: HTMLElement) => {
            setOption: (option: object) => void
          })[]
          const place = document.body.appendChild(document.createElement('div'))
          place.style.cssText = 'position:fixed;width:300px;height:200px'
          init(place).setOption({ xAxis: { data: [1, 2, 3] }, yAxis: {}, series: [{ type: 'line', data: [1, 3, 2] }] })
          return new Promise<number>((resolve) =>
            requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - began))),
          )
        }, `/assets/${library}`),
      )
    }
    await page.context().close()
  }
}
console.log(
  `   processor at 1/${slower}: from tap to painted chart ${median(charts).toFixed(0)} ms; the chart library alone ${median(alone).toFixed(0)} ms`,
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
const first = await page.evaluate(untilPainted, ['按品牌', 'tbody tr:nth-child(20)'])
const memory = (await heap()) - before
const tasks = await watchTasks(page)
await page.locator('.app-table').evaluate(async (element) => {
  while (element.scrollHeight - element.scrollTop - element.clientHeight > 5) {
    element.scrollTop += 4000
    await new Promise(requestAnimationFrame)
  }
})
const longest = await tasks()
console.log(
  `   ${rowCount} rows in one answer, processor at 1/${slower}: first rows after ${first.toFixed(0)} ms, ${memory.toFixed(0)} MB, longest task while scrolled to the end ${longest ? `${longest.toFixed(0)} ms` : 'under 50 ms'} (aim: 100)`,
)
await closeBrowser()
app.stop()

const fresh = createServer({ sandbox: { pastSales: true } })
const office = await ask(fresh, 'office')
const year = new Date().getFullYear() - 1
const question = { ouId: 3, startTime: `${year}-01-01T00:00:00+08:00`, endTime: `${year}-12-31T23:59:59+08:00` }
const answers: number[] = []
for (const path of ['GetBiStoreTimeOuTotal', 'GetBiStoreTimeOuTotal', 'GetBiStoreTimeSlotReport']) {
  const began = performance.now()
  await office(`retailreport:BiStoreTimeSlotReport/${path}`, question)
  answers.push(performance.now() - began)
}
console.log(
  `   the sandbox adds up a year of all shops in ${answers[0].toFixed(0)} ms, the second time in ${answers[1].toFixed(0)} ms (aim: 500); by hours, with what two other years sold, in ${answers[2].toFixed(0)} ms`,
)
