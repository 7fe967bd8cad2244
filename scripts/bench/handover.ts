// The end of a shift: a handover with a stock of 20,000 SKUs, compared with the few SKUs that the shop otherwise has.
import type { Page } from 'playwright-core'
import { stock } from '../../server/sandbox/engine/stock'
import { handovers } from '../../server/sandbox/till/handovers'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { closeBrowser, openDevice, phone, signIn, startServer, tap } from '../../tests/journeys/shop'
import { median, slowDown, watchLongestTask } from './_page'

const skuCount = 20_000
const runs = 7
const app = await startServer({ sandbox: { productCount: skuCount } })
const { world } = app.sandbox

async function handOver(page: Page, slower: number) {
  handovers(world).length = 0
  await tap(page, '更多')
  await page.getByRole('button', { name: '交班', exact: true }).click()
  await page.locator('.handover-goods').first().waitFor()
  await page.waitForTimeout(500)
  await slowDown(page, slower)
  const longest = await watchLongestTask(page)
  await page.getByRole('button', { name: '签名交班' }).click()
  const box = (await page.locator('.signature canvas').boundingBox())!
  await page.mouse.move(box.x + 40, box.y + 60)
  await page.mouse.down()
  await page.mouse.move(box.x + 200, box.y + 90, { steps: 10 })
  await page.mouse.up()
  const began = Date.now()
  await page.getByRole('button', { name: '完成交班' }).click()
  await page.locator('.handover-signature img').waitFor()
  const taken = Date.now() - began
  await page.waitForTimeout(300)
  const task = await longest()
  await slowDown(page, 1)
  for (let back = 0; back < 2; back++) await tap(page, '返回')
  return { taken, task }
}

const page = await openDevice({ ...phone, serviceWorkers: 'block' })
await signIn(page, app.address, 'manager')
await page.getByText('POS', { exact: true }).first().click()
await page.getByText('1 号收银台').waitFor()
await tap(page, '开始收银')
await page.getByText('扫描商品开始收银').waitFor()
await handOver(page, 1)

for (const isFull of [false, true]) {
  if (isFull)
    stock(world).apply(
      catalogue(world)
        .skus.slice(-skuCount)
        .map(({ skuId }) => ({ stockId: 21, skuId, batchNo: '', qty: 3, codes: [] })),
    )
  for (const slower of [1, 4]) {
    const figures: Awaited<ReturnType<typeof handOver>>[] = []
    let skus = 0
    for (let run = 0; run < runs; run++) {
      figures.push(await handOver(page, slower))
      skus = handovers(world)[0].sdPosShiftHandoverStockDtos.length
    }
    const tasks = figures.map(({ task }) => Math.round(task))
    console.log(
      `   processor at 1/${slower}, ${skus} SKUs: stored ${median(figures.map(({ taken }) => taken))} ms after the signature; longest task ${median(tasks)} ms (of each run: ${tasks.join(', ')}; aim: 50)`,
    )
  }
}
await closeBrowser()
app.stop()
