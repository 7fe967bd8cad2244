// A message to 5,000 customers: from "全选" to the question before it is sent, while each answer takes 100 ms; and one tick
// among 1,000 loaded rows, on a slow terminal.
import { addCustomers } from '../../server/sandbox/guider/customers'
import { closeBrowser, openDevice, phone, signIn, startServer, tap } from '../../tests/journeys/shop'
import { median, slowDown } from './_page'

const app = await startServer()
addCustomers(app.sandbox.world, 1002, 5000)
const page = await openDevice({ ...phone, serviceWorkers: 'block' })
await page.addInitScript(() => {
  const { fetch } = window
  window.fetch = async (input, init) => {
    const isSlow = /\/api\//.test(String(input)) && !('quick' in window)
    const [answer] = await Promise.all([
      fetch(input, init),
      isSlow && new Promise((resolve) => setTimeout(resolve, 100)),
    ])
    return answer
  }
})
await signIn(page, app.address, 'manager')

/** Clicks these one after the other, each as soon as it is there, and waits for the text. */
const clickThrough = (names: string[], end: string) =>
  page.evaluate(
    async ([names, end]) => {
      const frame = () => new Promise(requestAnimationFrame)
      const isUsable = (button: HTMLElement) => button.offsetParent !== null && !(button as HTMLButtonElement).disabled
      const began = performance.now()
      for (const name of names) {
        for (;;) {
          const button = [...document.querySelectorAll('button')].find(
            (each) => each.textContent!.startsWith(name) && isUsable(each),
          )
          if (button) {
            button.click()
            break
          }
          await frame()
        }
        await frame()
      }
      while (!document.body.textContent!.includes(end)) await frame()
      return performance.now() - began
    },
    [names, end] as const,
  )

await page.evaluate(() => (location.hash = '#/pages/guider/newMassDistribution/newMassDistribution'))
await page.getByPlaceholder('写点什么').fill('新款到店')
const times: number[] = []
for (let run = 0; run < 5; run++) {
  await page.getByText('收件人').click()
  await page.locator('.tick-row').first().waitFor()
  await page.waitForTimeout(300)
  // Undoes the ticks of the last run.
  if (run) await tap(page, '取消全选')
  times.push(await clickThrough(['全选', '确定', '发送'], '位客户？'))
  await tap(page, '取消')
}
console.log(
  `   5,000 customers, from 全选 to the question: ${median(times).toFixed(0)} ms (slowest ${Math.max(...times).toFixed(0)}; aim: 3000)`,
)

await page.getByText('收件人').click()
await page.locator('.tick-row').first().waitFor()
await page.evaluate(async () => {
  Object.assign(window, { quick: true })
  const list = [...document.querySelectorAll<HTMLElement>('.app-list')].find(({ offsetParent }) => offsetParent)!
  while (list.scrollHeight < 64 * 1000) {
    list.scrollTop = list.scrollHeight
    await new Promise((resolve) => setTimeout(resolve, 10))
  }
})
await slowDown(page, 4)
const ticks = await page.evaluate(async () => {
  const times: number[] = []
  for (let turn = 0; turn < 15; turn++) {
    await new Promise((resolve) => setTimeout(resolve, 100))
    const rows = [...document.querySelectorAll<HTMLElement>('.tick-row')].filter(({ offsetParent }) => offsetParent)
    const row = rows[turn % rows.length]
    const before = row.getAttribute('aria-checked')
    const began = performance.now()
    row.click()
    while (row.getAttribute('aria-checked') === before) await Promise.resolve()
    // Forces the layout, to include it.
    void row.offsetHeight
    times.push(performance.now() - began)
  }
  return times
})
console.log(
  `   one tick among 1,000 rows, four times slower: ${median(ticks).toFixed(1)} ms (slowest ${Math.max(...ticks).toFixed(1)}; aim: 50)`,
)
await closeBrowser()
app.stop()
