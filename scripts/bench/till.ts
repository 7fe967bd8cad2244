// The till: from a code to its line, from "结算" to the payment screen, from the last payment to the next customer, and its opening.
import type { Page } from 'playwright-core'
import {
  closeBrowser,
  openDevice,
  phone,
  plainGoods,
  signIn,
  startServer,
  tap,
  typeCode,
} from '../../tests/journeys/shop'
import { comeBackWith, median, slowDown, watchLongestTask, withLines } from './_page'

const app = await startServer()
const { world } = app.sandbox
const sku = plainGoods(world)[0]
const page = await openDevice({ ...phone, serviceWorkers: 'block' })
const figure = (values: number[]) => `${median(values).toFixed(0)} ms (slowest ${Math.max(...values).toFixed(0)})`

interface Asked {
  barCode: string
  queryInvQtyDtos: { skuId: number }[]
}
/** Answers all requests of a scan in place of the sandbox: at once, or after as long as a shop's network takes. */
await page.addInitScript(
  (goods) => {
    const { fetch } = window
    const settings = { delay: 0 }
    const noRows = () => []
    const answers: Record<string, ((body: Asked) => unknown) | undefined> = {
      GetProductInfoByBarcodeSinge: ({ barCode }) => {
        const id = Number(barCode)
        return { ...goods, skuId: id, productId: id, barcode: barCode }
      },
      QueryInvQty: ({ queryInvQtyDtos }) => queryInvQtyDtos.map(({ skuId }) => ({ skuId, invQty: 99 })),
      QueryPendingInvInfo: noRows,
      GetOneProductProperty: noRows,
      GetPosSoldoutSkuInvQty: noRows,
      GetRedisAllActivite: noRows,
      GetBestWholeAct: () => ({ activityInfos: [] }),
      QuerySkuByProductCodeForRetail: noRows,
    }
    Object.assign(window, { network: settings })
    window.fetch = async (input, init) => {
      const answer = answers[/\w+$/.exec(String(input))?.[0] ?? '']
      if (!answer) return fetch(input, init)
      if (settings.delay) await new Promise((resolve) => setTimeout(resolve, settings.delay))
      return Response.json({ success: true, result: answer(JSON.parse(String(init!.body))) })
    }
  },
  { productName: sku.productName, skuSpecValue: sku.specName, retailPrice: 99, discount: 1 },
)

/** Codes of goods that don't exist: the answer above is used for all of them. */
let nextCode = 900_000
/** From Enter to the frame after the sum has changed. */
const scan = (code: string) =>
  page.evaluate(async (text) => {
    const sum = () => document.querySelector('.cart-sum span')?.textContent
    const before = sum()
    const key = (name: string) =>
      (document.activeElement ?? document.body).dispatchEvent(
        new KeyboardEvent('keydown', { key: name, bubbles: true, cancelable: true }),
      )
    for (const digit of text) key(digit)
    const began = performance.now()
    key('Enter')
    while (sum() === before) await new Promise(requestAnimationFrame)
    return new Promise<number>((resolve) => setTimeout(() => resolve(performance.now() - began)))
  }, code)

/** Pieces in the cart, each in a line of its own. */
const countPieces = (page: Page) =>
  page.evaluate(() => Number(/共 (\d+)/.exec(document.querySelector('.cart-sum')!.textContent!)![1]))
async function fillCart(count: number) {
  await page.waitForTimeout(1000)
  const began = Date.now()
  await comeBackWith(page, 'openSale', withLines(count))
  await page.locator('.cart-line').first().waitFor()
  return Date.now() - began
}

await signIn(page, app.address, 'manager')
await page.getByText('POS', { exact: true }).first().click()
await page.getByText('1 号收银台').waitFor()
let began = Date.now()
await page.getByRole('button', { name: '开始收银' }).click()
await page.getByText('扫描商品开始收银').waitFor()
console.log(`   opening the till ${Date.now() - began} ms`)

for (const count of [10, 500]) {
  await scan(String(nextCode++))
  await page.waitForTimeout(300)
  console.log(`   a visit with ${count} lines: first scan possible after ${await fillCart(count)} ms`)
  await slowDown(page, 4)
  const longest = await watchLongestTask(page)
  const times: number[] = []
  for (let run = 0; run < 20; run++) {
    times.push(await scan(String(nextCode++)))
    await page.waitForTimeout(350)
  }
  const whileScanning = await longest()
  const whileScrolling = await watchLongestTask(page)
  await page.evaluate(async () => {
    const list = document.querySelector('.cart-lines')!
    // The list scrolls back to its last line until the user scrolls.
    list.dispatchEvent(new Event('wheel'))
    for (let at = 0; at < 40; at++) {
      list.scrollBy(0, -900)
      await new Promise(requestAnimationFrame)
    }
  })
  console.log(
    `   processor at 1/4, ${count} lines: code to line ${figure(times)} (aim: under 50), longest task ${whileScanning.toFixed(0)} ms, while scrolling ${(await whileScrolling()).toFixed(0)} ms`,
  )
  await slowDown(page, 1)
}

await page.evaluate(() => void ((window as unknown as { network: { delay: number } }).network.delay = 100))
console.log(`   answers after 100 ms: one code ${(await scan(String(nextCode++))).toFixed(0)} ms (aim: two answers)`)
began = Date.now()
const piecesBefore = await countPieces(page)
for (let run = 0; run < 20; run++) await typeCode(page, String(nextCode++))
while ((await countPieces(page)) < piecesBefore + 20) await page.waitForTimeout(5)
console.log(`   twenty codes in a row ${Date.now() - began} ms`)

// Real goods again: their order must pass.
await page.evaluate(() => void ((window as unknown as { network: { delay: number } }).network.delay = 0))
await page.getByRole('button', { name: '更多' }).first().click()
await page.getByRole('button', { name: '清空商品' }).click()
await tap(page, '清空商品')
await page.getByText('扫描商品开始收银').waitFor()
await scan(String(sku.skuId))
began = Date.now()
await page.getByRole('button', { name: '结算' }).click()
await page.getByRole('button', { name: '现金' }).click()
console.log(`   from "结算" to the payment screen ${Date.now() - began} ms`)
await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
await page.waitForTimeout(300)
began = Date.now()
await page.getByRole('button', { name: '完成收款' }).click()
await page.locator('.last-sale').waitFor()
console.log(`   from the last payment to the next customer ${Date.now() - began} ms`)
await closeBrowser()
app.stop()
