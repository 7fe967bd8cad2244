// The goods browser: 2,000 goods, browsed to the end on a tablet.
import { closeBrowser, openDevice, signIn, startServer, tablet } from '../../tests/journeys/shop'
import { slowDown, watchLongestTask } from './_page'

const app = await startServer({ sandbox: { passwordKey: '5f'.repeat(32), productCount: 2000 } })
const page = await openDevice({ ...tablet, serviceWorkers: 'block' })
await signIn(page, app.address, 'manager')
await page.getByText('POS', { exact: true }).first().click()
await page.getByText('1 号收银台').waitFor()
await page.getByRole('button', { name: '开始收银' }).click()
await page.locator('.goods-tile').first().waitFor()
console.log('   2,000 goods, processor at 1/4')

const session = await slowDown(page, 4)
async function memory() {
  await session.send('HeapProfiler.collectGarbage')
  const { usedSize } = await session.send('Runtime.getHeapUsage')
  return usedSize / 2 ** 20
}
const memoryBefore = await memory()
const longest = await watchLongestTask(page)
const began = Date.now()
/** Browses on for some seconds, or until nothing more comes. */
const browse = () =>
  page.evaluate(async () => {
    const list = document.querySelector('.goods-tile')!.closest('.app-list')!
    const until = performance.now() + 15_000
    let stillFrames = 0
    let most = 0
    while (stillFrames < 120 && performance.now() < until) {
      const height = list.scrollHeight
      list.scrollBy(0, 600)
      await new Promise(requestAnimationFrame)
      most = Math.max(most, document.querySelectorAll('.goods-tile').length)
      stillFrames =
        list.scrollHeight === height && list.scrollTop + list.clientHeight >= height - 2 ? stillFrames + 1 : 0
    }
    const last = [...document.querySelectorAll('.goods-tile strong')].pop()?.textContent
    return { most, last, isEnd: stillFrames === 120 }
  })
let reached: Awaited<ReturnType<typeof browse>>
do {
  reached = await browse()
  const seconds = ((Date.now() - began) / 1000).toFixed(1)
  console.log(
    `   ${reached.isEnd ? 'at the end' : 'browsed'} after ${seconds} s, "${reached.last}": ${reached.most} tiles drawn`,
  )
} while (!reached.isEnd)
console.log(
  `   longest task ${(await longest()).toFixed(0)} ms of its own, memory ${memoryBefore.toFixed(1)} → ${(await memory()).toFixed(1)} MB`,
)
await closeBrowser()
app.stop()
