// Finance on a slow terminal: a key in a month's target until its days are there, and 5,000 deliveries of one month ticked at once.
import { displaysOf } from '../../server/sandbox/book/performance'
import { olderDeliveries } from '../../server/sandbox/finance/receipts'
import { closeBrowser, openDevice, phone, signIn, startServer, tap } from '../../tests/journeys/shop'
import { median, slowDown, watchLongestTask } from './_page'

const app = await startServer()
const { world } = app.sandbox
const displays = displaysOf(world)
while (displays.length < 20)
  displays.push({
    ...displays[5],
    id: 900 + displays.length,
    targetDisplayName: `自定义目标 ${displays.length}`,
    seq: displays.length + 1,
  })
const [first] = olderDeliveries(world)
for (let index = 0; index < 4997; index++)
  olderDeliveries(world).push({ ...first, id: 10_000 + index, billCode: `${first.billCode}-${index}` })

const manager = await openDevice({ ...phone, serviceWorkers: 'block' })
await signIn(manager, app.address, 'manager')
await manager.getByText('财务', { exact: true }).first().click()
await tap(manager, '月度业绩目标')
await tap(manager, '新增目标')
await manager.getByRole('textbox', { name: '销售目标', exact: true }).fill('1')
await manager.getByRole('button', { name: '按天拆分' }).first().click()
await manager.getByText('按权重设置日目标').click()
await slowDown(manager, 4)
await manager.waitForTimeout(1000)
const times = await manager.evaluate(async () => {
  const field = document.querySelector<HTMLInputElement>('input[aria-label="销售目标"]')!
  const times: number[] = []
  for (const digit of '23456789') {
    await new Promise((resolve) => setTimeout(resolve, 150))
    const began = performance.now()
    field.value += digit
    field.dispatchEvent(new Event('input', { bubbles: true }))
    await Promise.resolve()
    // Forces the layout, to include it.
    void field.offsetHeight
    times.push(performance.now() - began)
  }
  return times
})
console.log(
  `   one digit of a month's target until its days are there, with 20 targets, four times slower: ${median(times).toFixed(0)} ms (slowest ${Math.max(...times).toFixed(0)}; aim: under 50)`,
)

const customer = await openDevice({ ...phone, serviceWorkers: 'block' })
await signIn(customer, app.address, 'customer')
await customer.getByText('晨光服饰商行').last().click()
await tap(customer, '确定')
await customer.getByText('财务', { exact: true }).first().click()
await tap(customer, '收货确认')
await customer.getByText('杭州分公司').click()
await tap(customer, '批量确认')
await slowDown(customer, 4)
await customer.waitForTimeout(1000)
// Buttons are found before: the search for one would be the longest task.
const selectAllLabel = (await customer.getByText('选择全部').elementHandle())!
const longest = await watchLongestTask(customer)
await selectAllLabel.click()
await customer.evaluate(async () => {
  const list = document.querySelector('.app-list')!
  for (let step = 0; step < 40; step++) {
    list.scrollTop += 600
    await new Promise(requestAnimationFrame)
  }
})
const task = await longest()
console.log(
  `   5,000 deliveries, all ticked and scrolled, four times slower: longest task ${task.toFixed(0)} ms of its own (aim: under 50)`,
)
const confirmButton = (await customer.getByRole('button', { name: /^去确认/ }).elementHandle())!
const longestWhileListing = await watchLongestTask(customer)
const began = Date.now()
await confirmButton.click()
await customer.locator('.receipt-card').first().waitFor()
console.log(
  `   their goods are listed after ${((Date.now() - began) / 1000).toFixed(1)} s, longest task ${(await longestWhileListing()).toFixed(0)} ms of its own`,
)
await closeBrowser()
app.stop()
