// The goods browser: 2,000 goods, browsed to the end on a tablet.
import { closeBrowser, openDevice, signIn, startServer, tablet } from '../../tests/journeys/shop'
import { slowDown, watchTasks } from './_page'

const app = await startServer({ sandbox: { passwordKey: '5f'.repeat(32), productCount: 2000 } })
const page = await openDevice({ ...tablet, serviceWorkers: 'block' })
await signIn(page, app.address, 'manager')
await page.getByText('POS', { exact: true }).first().click()
await page.getByText('1 号收银台').waitFor()
await page.getByRole('button', { name: '开始收银' }).click()
await page.locator('.goods-tile').first().waitFor()

const session = await slowDown(page, 4)
async function memory() {
  await session.send('HeapProfiler.collectGarbage')
  const { usedSize } = await session.send('Runtime.getHeapUsage')
  return usedSize / 2 ** 20
}
const before = await memory()
const longest = await watchTasks(page)
const began = Date.now()
const end = await page.evaluate(async () => {
  const list = document.querySelector('.goods-browser .app-list')!
  let still = 0
  let most = 0
  while (still < 120) {
    const height = list.scrollHeight
    list.scrollBy(0, 600)
    await new Promise(requestAnimationFrame)
    most = Math.max(most, document.querySelectorAll('.goods-tile').length)
    still = list.scrollHeight === height && list.scrollTop + list.clientHeight >= height - 2 ? still + 1 : 0
  }
  return { most, last: [...document.querySelectorAll('.goods-tile strong')].pop()?.textContent }
})
console.log(
  `   processor at 1/4, 2,000 goods browsed to "${end.last}" in ${((Date.now() - began) / 1000).toFixed(1)} s: longest task ${(await longest()).toFixed(0)} ms, at most ${end.most} tiles drawn, memory ${before.toFixed(1)} → ${(await memory()).toFixed(1)} MB`,
)
await closeBrowser()
app.stop()
