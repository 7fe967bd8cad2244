// A long sale: from a change of its cart to what the customer reads on the second window, and its way back from hold.
import type { Page } from 'playwright-core'
import { holds } from '../../server/sandbox/till/holds'
import { closeBrowser, openDevice, signIn, startServer, tablet } from '../../tests/journeys/shop'
import { median, slowDown } from './_page'

const app = await startServer()
const [hold] = holds(app.sandbox.world)
const [line] = hold.detailList
/** Gives the sandbox's order on hold this many lines, each with goods of its own. */
function holdLines(count: number) {
  hold.detailList = Array.from({ length: count }, (_, at) => ({
    ...line,
    seq: at + 1,
    skuName: `${line.skuName} ${at + 1}`,
    remark: String(at),
  }))
  Object.assign(hold, { qty: count, payamount: count * line.payamount })
}

const page = await openDevice({ ...tablet, serviceWorkers: 'block' })
await signIn(page, app.address, 'manager')
await page.getByText('POS', { exact: true }).first().click()
await page.getByText('1 号收银台').waitFor()
await page.getByRole('button', { name: '开始收银' }).click()
await page.getByText('扫描商品开始收银').waitFor()
await page.getByRole('button', { name: '更多', exact: true }).click()
const [screen] = await Promise.all([page.waitForEvent('popup'), page.getByRole('button', { name: '客显屏' }).click()])
await screen.getByText('请添加商品').waitFor()

async function recall(count: number) {
  holdLines(count)
  await page.locator('.hover-menu').click()
  await page.locator('.held-order').first().waitFor()
  return page.evaluate(async () => {
    const began = performance.now()
    document.querySelector<HTMLElement>('.held-order')!.click()
    while (!document.querySelector('.cart-line')) await new Promise(requestAnimationFrame)
    return performance.now() - began
  })
}
console.log(`   recall of 100 lines: cart drawn after ${(await recall(100)).toFixed(0)} ms`)
await page.reload()
await page.locator('.cart-line').first().waitFor()
await page.getByRole('button', { name: '更多', exact: true }).click()
await page.getByRole('button', { name: '清空商品' }).click()
await page.locator('.dialog').getByRole('button', { name: '清空商品' }).click()
await page.getByText('扫描商品开始收银').waitFor()
console.log(`   recall of 500 lines: cart drawn after ${(await recall(500)).toFixed(0)} ms`)

/** When the sum has changed on the screen. Both windows read the same clock. */
const waitForChange = (target: Page, sumSelector: string) =>
  target.evaluate(async (selector) => {
    const text = () => document.querySelector(selector)?.textContent
    const before = text()
    while (text() === before) await new Promise(requestAnimationFrame)
    return Date.now()
  }, sumSelector)

for (const slower of [1, 4]) {
  await slowDown(page, slower)
  await slowDown(screen, slower)
  const delays: [till: number, customer: number][] = []
  for (let run = 0; run < 15; run++) {
    const changeTimes = Promise.all([waitForChange(page, '.cart-sum .money:last-child'), waitForChange(screen, '.due')])
    await page.waitForTimeout(500)
    const tappedAt = await page.evaluate(() => {
      const now = Date.now()
      document.querySelector<HTMLElement>('.cart-line [aria-label="增加"]')!.click()
      return now
    })
    const [till, customer] = await changeTimes
    delays.push([till - tappedAt, customer - tappedAt])
  }
  const [till, customer] = [0, 1].map((at) => median(delays.map((pair) => pair[at])))
  console.log(
    `   processor at 1/${slower}, 500 lines: one more piece is on the till after ${till} ms, on the customer's screen after ${customer} ms`,
  )
}
await closeBrowser()
app.stop()
