// A shopping guide's morning: from the tap on 导购 to the figures, while each answer takes 200 ms.
import { closeBrowser, openDevice, phone, signIn, startServer } from '../../tests/journeys/shop'
import { median } from './_page'

const app = await startServer({ sandbox: { passwordKey: '5f'.repeat(32), pastSales: true } })
const times = { first: [] as number[], later: [] as number[] }
for (let run = 0; run < 5; run++) {
  const page = await openDevice({ ...phone, serviceWorkers: 'block' })
  await page.addInitScript(() => {
    const { fetch } = window
    window.fetch = async (input, init) => {
      const isAsked = /\/api\/|index\.php/.test(String(input))
      const [answer] = await Promise.all([
        fetch(input, init),
        isAsked && new Promise((resolve) => setTimeout(resolve, 200)),
      ])
      return answer
    }
  })
  await signIn(page, app.address, 'manager')
  const tile = page.getByText('导购', { exact: true }).first()
  for (let again = 0; again < 4; again++) {
    await tile.waitFor()
    await page.waitForTimeout(500)
    const time = await tile.evaluate(async (element: HTMLElement) => {
      const began = performance.now()
      element.click()
      while (!/\d/.test(document.querySelector('.guider-cards .figures dd')?.textContent ?? ''))
        await new Promise(requestAnimationFrame)
      return performance.now() - began
    })
    times[again ? 'later' : 'first'].push(time)
    await page.goBack()
  }
  await page.context().close()
}
const figure = (values: number[]) => `${median(values).toFixed(0)} ms (slowest ${Math.max(...values).toFixed(0)})`
console.log(
  `   from the tap to the figures: the first time ${figure(times.first)}, later ${figure(times.later)} (aim: 600, three answers one after the other)`,
)
await closeBrowser()
app.stop()
