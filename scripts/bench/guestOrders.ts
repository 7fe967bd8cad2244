// A day of 1,000 food orders on the screen, while guests go on ordering.
import { foodOrders, menu, orderFood } from '../../server/sandbox/till/foodOrders'
import { closeBrowser, openDevice, phone, signIn, startServer, tablet, tap } from '../../tests/journeys/shop'
import { slowDown, watchLongestTask } from './_page'

const app = await startServer()
const { world } = app.sandbox
const addOrder = () =>
  orderFood(world, {
    counterId: 111,
    mobile: '13900000001',
    tableName: '6',
    remark: '少冰',
    lines: [{ skuId: menu(world)[0].goods[0].skuId, qty: 1 }],
  })

async function measure(name: string, device: typeof phone, slower: number) {
  const page = await openDevice({ ...device, serviceWorkers: 'block' })
  await signIn(page, app.address, 'manager')
  await page.getByText('POS', { exact: true }).first().click()
  await page.getByText('1 号收银台').waitFor()
  await tap(page, '开始收银')
  await page.getByText('扫描商品开始收银').waitFor()
  await tap(page, '更多')
  const began = Date.now()
  await page.getByRole('button', { name: '点餐中心' }).click()
  await page.locator('.food-order').first().waitFor()
  console.log(`   ${name}: open after ${Date.now() - began} ms`)
  await page.waitForTimeout(1000)
  await slowDown(page, slower)
  const longest = await watchLongestTask(page)
  for (let round = 0; round < 3; round++) {
    addOrder()
    // The test's own look at the page would count as a task.
    await page.waitForTimeout(11_000)
  }
  const figure = await longest()
  await page.getByText(`待接单 ${foodOrders(world).length}`).waitFor()
  await page.context().close()
  console.log(
    `      longest task while three more come in ${figure.toFixed(0)} ms of its own, without the browser's clean-up of memory (aim: under 50)`,
  )
}

// A run with few orders shows how fast the machine itself is now.
for (const count of [10, 1000]) {
  while (foodOrders(world).length < count) addOrder()
  for (const [name, device, slower] of [
    ['phone', phone, 1],
    ['phone, processor at 1/4', phone, 4],
    ['tablet', tablet, 1],
  ] as const)
    await measure(`${count} orders, ${name}`, device, slower)
}
await closeBrowser()
app.stop()
