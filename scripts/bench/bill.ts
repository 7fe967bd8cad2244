// A transfer: from the tap on it to the bill that can be worked on, and 2,000 lines scrolled to their end.
import type { Page } from 'playwright-core'
import { transferOut } from '../../server/sandbox/bills/transfer'
import { billsOf, newBill } from '../../server/sandbox/engine/bills'
import { changeLines } from '../../server/sandbox/engine/lines'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { closeBrowser, openDevice, phone, signIn, startServer } from '../../tests/journeys/shop'
import { median, slowDown, watchLongestTask } from './_page'

const lineCount = 2000
const app = await startServer({ sandbox: { passwordKey: '5f'.repeat(32), productCount: lineCount } })
const { world } = app.sandbox

/** A transfer of the office that is still open. */
function makeBill(lines: number) {
  const bill = newBill(world, transferOut, world.accounts[0])
  const now = new Date().toISOString()
  Object.assign(bill, { outOuId: 3, inOuId: 3, outStockId: 20, inStockId: 21, outdate: now, indate: now })
  changeLines(world, bill, transferOut.lines, {
    create: catalogue(world)
      .skus.slice(-lines)
      .map(({ skuId }) => ({ skuId, outQty: 3 })),
  })
  billsOf(world, transferOut).push(bill)
  return bill
}
const longBill = makeBill(lineCount)
const usualBill = makeBill(30)

const listAddress = `${app.address}/#/pages/inv/transferOutOfStock/transferOutOfStockList`

/** The time from the tap to the frame in which the bill shows its lines and takes changes. */
async function openBill(page: Page, billCode: string) {
  const card = page.locator('.bill-card', { hasText: billCode })
  await card.waitFor()
  return card.evaluate(async (element: HTMLElement) => {
    const began = performance.now()
    element.click()
    const isUsable = () =>
      document.querySelector('[data-route$="Detail"] .stepper') &&
      document.querySelector('[data-route$="Detail"] .page-foot button')
    while (!isUsable()) await new Promise(requestAnimationFrame)
    return new Promise<number>((resolve) => setTimeout(() => resolve(performance.now() - began)))
  })
}

const times = { first: [] as number[], later: [] as number[] }
for (let run = 0; run < 5; run++) {
  const page = await openDevice({ ...phone, serviceWorkers: 'block' })
  await page.addInitScript(() => {
    const { fetch } = window
    window.fetch = async (input, init) => {
      const isAsked = String(input).includes('/api/')
      const [answer] = await Promise.all([
        fetch(input, init),
        isAsked && new Promise((resolve) => setTimeout(resolve, 200)),
      ])
      return answer
    }
  })
  await signIn(page, app.address, 'office')
  await page.goto(listAddress)
  times.first.push(await openBill(page, usualBill.billCode))
  for (let again = 0; again < 3; again++) {
    await page.goBack()
    times.later.push(await openBill(page, usualBill.billCode))
  }
  await page.context().close()
}
const figure = (values: number[]) => `${median(values).toFixed(0)} ms (slowest ${Math.max(...values).toFixed(0)})`
console.log(
  `   from tap to usable bill, each answer after 200 ms: the first ${figure(times.first)}, later ones ${figure(times.later)} (aim: 300)`,
)

for (const slower of [1, 4]) {
  const page = await openDevice({ ...phone, serviceWorkers: 'block' })
  await signIn(page, app.address, 'office')
  await page.goto(listAddress)
  await openBill(page, longBill.billCode)
  await slowDown(page, slower)

  const longestWhileScrolling = await watchLongestTask(page)
  const lastBarcode = catalogue(world).skus.at(-1)!.barcode
  const scroller = page.locator('[data-route$="Detail"] .app-list')
  await scroller.evaluate(async (element, barcode) => {
    // To read all texts would take longer than to draw them.
    const isAtEnd = () => element.querySelector(`[aria-label="${barcode}"]`)
    while (!isAtEnd()) {
      element.scrollTop += 600
      await new Promise(requestAnimationFrame)
    }
  }, lastBarcode)
  const whileScrolling = await longestWhileScrolling()

  // Found before: the search for it would be the longest task.
  const stepper = (await page.getByRole('group', { name: lastBarcode }).elementHandle())!
  const longestWhileEditing = await watchLongestTask(page)
  const editTimes: number[] = []
  for (let run = 0; run < 10; run++) {
    const time = await stepper.evaluate(async (stepper) => {
      const input = stepper.querySelector('input')!
      const before = input.value
      const began = performance.now()
      stepper.querySelector<HTMLElement>('[aria-label="增加"]')!.click()
      while (input.value === before) await new Promise(requestAnimationFrame)
      return new Promise<number>((resolve) => setTimeout(() => resolve(performance.now() - began)))
    })
    editTimes.push(time)
    await page.waitForTimeout(100)
  }
  console.log(
    `   ${lineCount} lines, processor at 1/${slower}: longest task while scrolling to the end ${whileScrolling.toFixed(0)} ms of its own, while changing a quantity ${(await longestWhileEditing()).toFixed(0)} ms (aim: under 50); a change shows after ${figure(editTimes)}`,
  )
  await page.context().close()
}
await closeBrowser()
app.stop()
