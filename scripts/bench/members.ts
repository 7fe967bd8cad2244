// Members at the till, with a back end that answers after 100 ms: one joins a cart of 500 lines, and all checks at settle.
import { catalogue } from '../../server/sandbox/world/catalogue'
import { stock } from '../../server/sandbox/engine/stock'
import { closeBrowser, openDevice, phone, signIn, startServer, tap, typeCode } from '../../tests/journeys/shop'
import { comeBackWith, median, slowDown, withLines } from './_page'

interface Request {
  name: string
  began: number
  ended: number
}

const app = await startServer()
const { world } = app.sandbox
const shirt = catalogue(world).skus.find((sku) => sku.productId === 1001 && stock(world).qty(21, sku.skuId) > 0)!
const page = await openDevice({ ...phone, serviceWorkers: 'block' })
const figure = (values: number[]) => `${median(values).toFixed(0)} ms (slowest ${Math.max(...values).toFixed(0)})`

await page.addInitScript(() => {
  const { fetch } = window
  const network = { delay: 0, asked: [] as Request[] }
  Object.assign(window, { network })
  window.fetch = async (input, init) => {
    const request = { name: String(input).split('?')[0].split('/').pop()!, began: performance.now(), ended: 0 }
    network.asked.push(request)
    const [answer] = await Promise.all([
      fetch(input, init),
      new Promise((resolve) => setTimeout(resolve, network.delay)),
    ])
    request.ended = performance.now()
    return answer
  }
})

await signIn(page, app.address, 'manager')
await page.getByText('POS', { exact: true }).first().click()
await page.getByText('1 号收银台').waitFor()
await page.getByRole('button', { name: '开始收银' }).click()
await page.getByText('扫描商品开始收银').waitFor()
await typeCode(page, shirt.barcode)
await page.locator('.cart-line').waitFor()
await page.waitForTimeout(500)
await comeBackWith(page, 'openSale', withLines(500))
// Only those in sight are drawn.
await page.locator('.cart-line').first().waitFor()
await page.waitForTimeout(2000)
const setDelay = (delay: number) =>
  page.evaluate((ms) => void ((window as unknown as { network: { delay: number } }).network.delay = ms), delay)
await setDelay(100)

/** From "确定" to the new sum: one answer for the member, one for all prices. */
async function join(mobile: string) {
  await page.getByText('卡号/手机号登入').click()
  await page.getByPlaceholder('请录入会员卡号或手机号').fill(mobile)
  await page.waitForTimeout(250)
  return page.evaluate(async () => {
    const sum = () => document.querySelector('.cart-sum > .money')!.textContent
    const before = sum()
    const began = performance.now()
    document.querySelector<HTMLElement>('.sheet .btn.main')!.click()
    while (sum() === before) await new Promise(requestAnimationFrame)
    return new Promise<number>((resolve) => setTimeout(() => resolve(performance.now() - began)))
  })
}
for (const slower of [1, 4]) {
  await slowDown(page, slower)
  const times: number[] = []
  for (let run = 0; run < 5; run++) {
    times.push(await join('13900000002'))
    await page.getByRole('button', { name: /刘洋/ }).click()
    await tap(page, '移除会员')
    await page.getByText('卡号/手机号登入').waitFor()
    await page.waitForTimeout(300)
  }
  console.log(`   processor at 1/${slower}: a member joins 500 lines ${figure(times)} (two answers)`)
}
await slowDown(page, 1)

await join('13900000002')
await page.getByRole('button', { name: '优惠', exact: true }).click()
await page.getByText('满 100 减 20').click()
await tap(page, '确定')
await page.getByRole('tab', { name: '密码验证' }).click()
await page.getByPlaceholder('请会员输入密码').fill('123456')
await page.locator('.sheet').getByRole('button', { name: '确定' }).click()
await page.getByText('1 张券').waitFor()
await page.waitForTimeout(1000)
await page.evaluate(() => void ((window as unknown as { network: { asked: Request[] } }).network.asked.length = 0))
const began = Date.now()
await page.getByRole('button', { name: '结算', exact: true }).click()
await page.getByRole('button', { name: '现金' }).waitFor()
const settleTime = Date.now() - began
const requests = await page.evaluate(() => (window as unknown as { network: { asked: Request[] } }).network.asked)
// The checks are sent together. Requests that begin earlier or later aren't checks.
const start = requests.find(({ name }) => name === 'CouponsUsedCheckBool')!.began
const checks = requests.filter((one) => Math.abs(one.began - start) < 60)
const slowest = Math.max(...checks.map((one) => one.ended - one.began))
console.log(
  `   ${checks.length} questions at settle: all ${(Math.max(...checks.map((one) => one.ended)) - Math.min(...checks.map((one) => one.began))).toFixed(0)} ms, the slowest alone ${slowest.toFixed(0)} ms; from "结算" to the payment screen ${settleTime} ms`,
)
await closeBrowser()
app.stop()
