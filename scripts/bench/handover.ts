// The end of a shift: a handover that takes over the stock of 20,000 SKUs, from the signature to the stored handover.
import { stock } from '../../server/sandbox/engine/stock'
import { handovers } from '../../server/sandbox/till/handovers'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { closeBrowser, openDevice, phone, signIn, startServer, tap } from '../../tests/journeys/shop'
import { slowDown, watchTasks } from './_page'

const skuCount = 20_000
const app = await startServer({ sandbox: { productCount: skuCount } })
const { world } = app.sandbox
stock(world).apply(catalogue(world).skus.slice(-skuCount).map(({ skuId }) => ({ stockId: 21, skuId, batchNo: '', qty: 3, codes: [] })))

const page = await openDevice({ ...phone, serviceWorkers: 'block' })
await signIn(page, app.address, 'manager')
await page.getByText('POS', { exact: true }).first().click()
await page.getByText('1 号收银台').waitFor()
await tap(page, '开始收银')
await page.getByText('扫描商品开始收银').waitFor()

for (const slower of [1, 4]) {
  handovers(world).length = 0
  await slowDown(page, 1)
  await tap(page, '更多')
  await page.getByRole('button', { name: '交班', exact: true }).click()
  await page.locator('.handover-goods').first().waitFor()
  await page.waitForTimeout(500)
  await slowDown(page, slower)
  const longest = await watchTasks(page)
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
  console.log(`   processor at 1/${slower}: ${handovers(world)[0].sdPosShiftHandoverStockDtos.length} SKUs taken over ${taken} ms after the signature, the longest task ${Math.round(await longest())} ms`)
  for (let back = 0; back < 2; back++) {
    await page.getByRole('button', { name: '返回' }).last().click()
    await page.waitForTimeout(400)
  }
}
await closeBrowser()
app.stop()
