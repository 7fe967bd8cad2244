// Gift cards: 999 of one kind ticked, added and sold above a cart of 500 lines, which stays as quick as it was.
import { parameters } from '../../server/sandbox/engine/parameters'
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
const plain = plainGoods(world)
// Pieces enough for every scan.
parameters(world).SD0010 = '1'
const page = await openDevice({ ...phone, serviceWorkers: 'block' })

await signIn(page, app.address, 'manager')
await page.getByText('POS', { exact: true }).first().click()
await page.getByText('1 号收银台').waitFor()
await page.getByRole('button', { name: '开始收银' }).click()
await page.getByText('扫描商品开始收银').waitFor()
await typeCode(page, plain[0].barcode)
await page.locator('.cart-line').waitFor()
await page.waitForTimeout(500)
await comeBackWith(page, 'openSale', withLines(500))
await page.locator('.cart-line').first().waitFor()
await page.waitForTimeout(2000)
await slowDown(page, 4)

/** From Enter to the frame after the sum has changed. */
async function measureScans() {
  const times: number[] = []
  for (let run = 0; run < 12; run++) {
    times.push(
      await page.evaluate(async (text) => {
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
        return performance.now() - began
      }, plain[0].barcode),
    )
    await page.waitForTimeout(400)
  }
  return `${median(times).toFixed(0)} ms (slowest ${Math.max(...times).toFixed(0)})`
}
const scansWithoutCards = await measureScans()

await page.getByRole('button', { name: '更多' }).first().click()
await page.getByText('礼品卡销售', { exact: true }).click()
await tap(page, '查询礼品卡')
await page.getByText('心意卡 100 元').click()
await page.getByText('XY000001').waitFor()
const longest = await watchLongestTask(page)
const timeClick = async (name: string, sign: string) => {
  await page.waitForTimeout(300)
  const began = Date.now()
  await page.getByRole('button', { name, exact: true }).click()
  await page.getByText(sign).last().waitFor()
  return Date.now() - began
}
const tickTime = await timeClick('全选', '共 999 张')
const addTime = await timeClick('加入', '99,900.00')
console.log(
  `   processor at 1/4: 999 cards found and ticked ${tickTime} ms, added ${addTime} ms, longest task ${(await longest()).toFixed(0)} ms`,
)
await tap(page, '收款')
await page.getByRole('radio', { name: '现金' }).click()
console.log(`   sold ${await timeClick('确认结账', '礼品卡已售出')} ms`)
await page.locator('.cart-line').first().waitFor()
await page.waitForTimeout(1000)
console.log(
  `   a code to its line among 500: before the cards ${scansWithoutCards}, after them ${await measureScans()}`,
)
await closeBrowser()
app.stop()
