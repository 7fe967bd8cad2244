// The chain's home: from the tap on its tab to the first figures and to the last section, while the back end takes its time.
import type { Page } from 'playwright-core'
import { closeBrowser, openDevice, phone, signIn, square, startServer } from '../../tests/journeys/shop'
import { median, slowDown, watchLongestTask } from './_page'

const answersAfter = 200
const slower = 4
const app = await startServer()
/** The sandbox takes longer than a data warehouse, so its first answers are stored and sent again. */
const answers = new Map<string, string>()

/** Taps the tab, and waits until no section is loading any more. */
const untilComplete = () => {
  const began = performance.now()
  ;[...document.querySelectorAll('button')].find((button) => button.textContent === '首页')!.click()
  return new Promise<[first: number, last: number]>((resolve) => {
    let figuresAfter = 0
    const look = () => {
      const figure = document.querySelector('.role-figures b')?.textContent ?? '-'
      if (!figuresAfter && figure !== '-') figuresAfter = performance.now() - began
      const isComplete = figuresAfter && !document.querySelector('.section-card[aria-busy="true"]')
      if (isComplete) setTimeout(() => resolve([figuresAfter, performance.now() - began]))
      else requestAnimationFrame(look)
    }
    look()
  })
}

async function openSquare(): Promise<Page> {
  const page = await openDevice({ ...phone, serviceWorkers: 'block' })
  await signIn(page, app.address, 'chain', { first: square })
  await page.getByRole('button', { name: '首页', exact: true }).waitFor()
  await page.waitForTimeout(500)
  await page.route('**/api/**', async (route) => {
    const key =
      route
        .request()
        .url()
        .replace(/[?&]_=.*/, '') + route.request().postData()
    const storedAnswer = answers.get(key)
    const body = storedAnswer ?? (await (await route.fetch()).text())
    answers.set(key, body)
    if (storedAnswer) await new Promise((resolve) => setTimeout(resolve, answersAfter))
    await route.fulfill({ body, contentType: 'application/json' }).catch(() => {})
  })
  return page
}

// The first run collects the answers.
const firstPage = await openSquare()
await firstPage.evaluate(untilComplete)
await firstPage.context().close()

for (const times of [1, slower]) {
  const runs: [number, number, number][] = []
  for (let run = 0; run < 5; run++) {
    const page = await openSquare()
    await slowDown(page, times)
    const longest = await watchLongestTask(page)
    const [figures, complete] = await page.evaluate(untilComplete)
    runs.push([figures, complete, await longest()])
    await page.context().close()
  }
  const [figures, complete, task] = [0, 1, 2].map((place) => median(runs.map((run) => run[place])).toFixed(0))
  console.log(
    `   back end after ${answersAfter} ms${times > 1 ? `, processor at 1/${times}` : ''}: first figures after ${figures} ms, last section after ${complete} ms, longest task ${task} ms of its own (aim: 50)`,
  )
}
await closeBrowser()
app.stop()
