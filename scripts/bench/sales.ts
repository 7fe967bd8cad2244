// 10,000 sales of a week: from the tap to the first of them, and scrolled through twenty pages.
import { orders, type Order } from '../../server/sandbox/till/orders'
import { closeBrowser, openDevice, phone, signIn, startServer, tablet, tap } from '../../tests/journeys/shop'
import { slowDown, watchLongestTask } from './_page'

const app = await startServer({ sandbox: { passwordKey: '5f'.repeat(32), pastSales: true } })
const allOrders = orders(app.sandbox.world)
const tillOrders = allOrders.filter(({ counterID }) => counterID === 111)
const week = 6 * 86_400_000
for (let index = 0; index < 10_000; index++) {
  const billDate = new Date(Date.now() - (index / 10_000) * week).toISOString()
  allOrders.push({
    ...tillOrders[index % tillOrders.length],
    id: 900_000 + index,
    billCode: `XT${900_000 + index}`,
    billDate,
    createdTime: billDate,
  } as Order)
}

for (const [name, kind, rowSelector] of [
  ['phone', phone, '.order-card'],
  ['tablet', tablet, '.app-table tbody tr'],
] as const) {
  const page = await openDevice({ ...kind, serviceWorkers: 'block' })
  await signIn(page, app.address, 'manager')
  await page.getByText('POS', { exact: true }).first().click()
  await page.getByText('1 号收银台').waitFor()
  await tap(page, '开始收银')
  await page.getByText('扫描商品开始收银').waitFor()
  await tap(page, '更多')
  await slowDown(page, 4)
  let began = Date.now()
  await page.getByText('订单查询').click()
  await page.locator(rowSelector).first().waitFor()
  const firstPageTime = Date.now() - began

  const longest = await watchLongestTask(page)
  began = Date.now()
  await page
    .locator('.app-list, .app-table')
    .last()
    .evaluate(async (element) => {
      for (let shown = 30; shown < 600; shown += 30) {
        const before = element.scrollHeight
        element.scrollTop = before
        while (element.scrollHeight <= before) await new Promise(requestAnimationFrame)
      }
    })
  console.log(
    `   ${name}, four times slower: 10,000 sales show their first page after ${firstPageTime} ms; twenty pages take ${Date.now() - began} ms, the longest task ${Math.round(await longest())} ms`,
  )
}
await closeBrowser()
app.stop()
