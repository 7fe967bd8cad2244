// Where goods are: from the end of a code to the stock on the screen, with a back end that answers after 100 ms.
import { closeBrowser, openDevice, phone, signIn, startServer, typeCode } from '../../tests/journeys/shop'
import { stock } from '../../server/sandbox/engine/stock'
import { goods } from '../../server/sandbox/world/goods'
import { median } from './_page'

const latency = 100
const app = await startServer()
const { world } = app.sandbox
const skusInStock = goods(world).skus.filter(
  ({ skuId, uniqueMgt, lotMgt }) => !uniqueMgt && !lotMgt && stock(world).qty(22, skuId) > 0,
)
// One SKU of each product, so that the next code finds other goods.
const skusToScan = [...new Map(skusInStock.map((sku) => [sku.productId, sku])).values()].slice(0, 9)
const page = await openDevice({ ...phone, serviceWorkers: 'block' })
await signIn(page, app.address, 'manager')
await page.route('**/api/services/app/**', async (route) => {
  await new Promise((resolve) => setTimeout(resolve, latency))
  await route.continue()
})
await page.goto(`${app.address}/#/pages/Report/availableInventoryReport/availableInventoryReport`)
await page.locator('.shop-goods').first().waitFor()
await page.getByRole('tab', { name: '邻店' }).click()
await page.getByRole('button', { name: '选择仓库' }).click()
await page.getByText('解放路店仓', { exact: true }).click()
await page.getByRole('button', { name: /^确定/ }).click()

/** The time from the scanner's Enter to the frame that shows the goods. */
async function scanOne({ barcode, productCode }: (typeof skusToScan)[number]) {
  const duration = page.evaluate(async (code) => {
    const began = await new Promise<number>((resolve) =>
      document.addEventListener('keyup', ({ key }) => key === 'Enter' && resolve(performance.now()), true),
    )
    const isThere = () => document.querySelector('.stock-line')?.textContent!.includes(code)
    while (!isThere()) await new Promise(requestAnimationFrame)
    return new Promise<number>((resolve) => setTimeout(() => resolve(performance.now() - began)))
  }, productCode)
  await page.waitForTimeout(350)
  await typeCode(page, barcode)
  return duration
}

for (const [name, answerCount] of [
  ['the size in hand', 1],
  ['all its sizes', 2],
] as const) {
  if (answerCount === 2) await page.getByRole('switch').click()
  const times: number[] = []
  for (const sku of skusToScan) times.push(await scanOne(sku))
  console.log(
    `   ${name}: on the screen after ${median(times).toFixed(0)} ms (slowest ${Math.max(...times).toFixed(0)}); its answers take ${answerCount * latency} ms`,
  )
}
await closeBrowser()
app.stop()
process.exit(0)
