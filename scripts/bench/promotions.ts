// Promotions in a long cart: from a tap on "+" to the new quantity, and to its price from the back end. Then taps whose answers come in any order.
import { catalogue } from '../../server/sandbox/world/catalogue'
import { stock } from '../../server/sandbox/engine/stock'
import { closeBrowser, openDevice, phone, signIn, startServer, typeCode } from '../../tests/journeys/shop'
import { comeBackWith, median, slowDown, watchLongestTask, withLines } from './_page'

const app = await startServer()
const { world } = app.sandbox
const cardigan = catalogue(world).skus.find((sku) => sku.productId === 1004 && stock(world).qty(21, sku.skuId) > 0)!
const page = await openDevice({ ...phone, serviceWorkers: 'block' })
const figure = (values: number[]) => `${median(values).toFixed(0)} ms (slowest ${Math.max(...values).toFixed(0)})`

/** Delays the sandbox's answers about prices by the time that a back end takes. */
await page.addInitScript(() => {
  const { fetch } = window
  const network = { delay: () => 100, asked: 0 }
  Object.assign(window, { network })
  window.fetch = async (input, init) => {
    const isPrice = String(input).includes('GetActBalance')
    if (isPrice) network.asked++
    const [answer] = await Promise.all([
      fetch(input, init),
      isPrice && new Promise((resolve) => setTimeout(resolve, network.delay())),
    ])
    return answer
  }
})

await signIn(page, app.address, 'manager')
await page.getByText('POS', { exact: true }).first().click()
await page.getByText('1 号收银台').waitFor()
await page.getByRole('button', { name: '开始收银' }).click()
await page.getByText('扫描商品开始收银').waitFor()
await typeCode(page, cardigan.barcode)
await page.getByRole('button', { name: '针织开衫 8 折' }).click()
await page.locator('.cart-line').waitFor()
await page.waitForTimeout(1000)
await comeBackWith(page, 'openSale', withLines(500))
await page.getByText('共 500 件').waitFor()
await page.waitForTimeout(2000)

/** One more piece of the first line: until its quantity is drawn, and until the back end's price is there. */
const addPiece = () =>
  page.evaluate(async () => {
    const [line] = document.querySelectorAll('.cart-line')
    const qty = () => line.querySelector('.cart-line-qty .num')!.textContent
    const { network } = window as unknown as { network: { asked: number } }
    const [qtyBefore, askedBefore] = [qty(), network.asked]
    const began = performance.now()
    line.querySelector<HTMLElement>('[aria-label="增加"]')!.click()
    while (qty() === qtyBefore) await new Promise(requestAnimationFrame)
    const shown = await new Promise<number>((resolve) => setTimeout(() => resolve(performance.now() - began)))
    while (network.asked === askedBefore || document.querySelector('.cart-sum [aria-busy="true"]'))
      await new Promise(requestAnimationFrame)
    return {
      shown,
      priced: await new Promise<number>((resolve) => setTimeout(() => resolve(performance.now() - began))),
    }
  })

for (const slower of [1, 4]) {
  await slowDown(page, slower)
  const longest = await watchLongestTask(page)
  const times = []
  for (let run = 0; run < 10; run++) {
    times.push(await addPiece())
    await page.waitForTimeout(400)
  }
  console.log(
    `   500 lines, processor at 1/${slower}: quantity shown ${figure(times.map((one) => one.shown))}, its price ${figure(times.map((one) => one.priced))} (answer after 100 ms), longest task ${(await longest()).toFixed(0)} ms`,
  )
}
await slowDown(page, 1)

// Answers after 0 to 600 ms, in any order: the sum must be that of the last cart.
let wrongCartCount = 0
for (let round = 0; round < 5; round++) {
  await page.evaluate(async () => {
    ;(window as unknown as { network: { delay: () => number } }).network.delay = () => Math.random() * 600
    for (let tap = 0; tap < 12; tap++) {
      document.querySelector<HTMLElement>('.cart-line [aria-label="增加"]')!.click()
      await new Promise((resolve) => setTimeout(resolve, Math.random() * 300))
    }
  })
  await page.waitForTimeout(1500)
  const [qty, sum] = await page.evaluate(() => [
    document.querySelector('.cart-line .cart-line-qty .num')!.textContent,
    document.querySelector('.cart-line-goods > b')!.textContent,
  ])
  if (Math.abs(Number(sum!.replace(/[^\d.]/g, '')) - Number(qty) * cardigan.retailPrice * 0.8) > 0.005) wrongCartCount++
}
console.log(`   60 taps, each answer after 0 to 600 ms: ${wrongCartCount} of 5 carts with a price that isn't its own`)
await closeBrowser()
app.stop()
