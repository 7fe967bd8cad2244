import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import type { Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { startPrintService } from '../../server/sandbox/printService'
import type { Condition } from '../../server/sandbox/printers'
import type { Sheet } from '../../server/sandbox/printers/roll'
import { foodOrders } from '../../server/sandbox/till/foodOrders'
import { closeBrowser, look, openDevice, openTill, phone, signIn, startServer, tablet, tap, terminal } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
let service: ReturnType<typeof startPrintService>
const desk = () => `http://localhost:${(service.address() as AddressInfo).port}`
beforeAll(async () => {
  shop = await startServer()
  service = startPrintService(0)
  await once(service, 'listening')
  process.env.PRINT_PORT = String((service.address() as AddressInfo).port)
})
afterAll(async () => {
  shop.stop()
  service.close()
  await closeBrowser()
})

const [counterPrinter, bar, labels] = ['192.168.1.60', '192.168.1.61', '192.168.1.70']
async function papersOf(id: string) {
  const printers = (await (await fetch(`${desk()}/printers`)).json()) as { id: string; sheets: Sheet[] }[]
  return printers.find((printer) => printer.id === id)?.sheets.map(({ text }) => text) ?? []
}
const turn = (id: string, condition: Condition) =>
  fetch(`${desk()}/printers/${id}`, { method: 'POST', body: JSON.stringify({ condition }) })
const comesOut = (id: string, count: number, timeout = 15_000) =>
  expect.poll(async () => (await papersOf(id)).length, { timeout }).toBe(count)

// Closed after each test, because only one till at a counter is informed of an order.
let till: Page
afterEach(() => till.close())

async function openCounter(device: typeof phone, counter: string) {
  const page = await openDevice(device)
  // The sounds that the till plays are recorded.
  await page.addInitScript(() => {
    const heard: string[] = []
    Object.assign(window, { heard })
    window.HTMLMediaElement.prototype.play = function () {
      heard.push(new URL(this.src).pathname)
      setTimeout(() => this.dispatchEvent(new Event('ended')), 50)
      return Promise.resolve()
    }
  })
  await signIn(page, shop.address, 'manager')
  await openTill(page, counter)
  await page.getByText('扫描商品开始收银').waitFor()
  return page
}
const heard = (page: Page) => page.evaluate(() => (window as unknown as { heard: string[] }).heard)

async function orderFood(guest: Page, counter: string, wishes: Record<string, number>) {
  await guest.getByLabel('收银台').selectOption({ label: `人民路店 ${counter}` })
  for (const [name, qty] of Object.entries(wishes)) await guest.getByLabel(name).fill(String(qty))
  await guest.getByRole('button', { name: '付款并下单' }).click()
}

test.each([
  ['tablet', tablet],
  ['phone', phone],
] as const)(
  'a guest orders two teas and a cake by phone, and the cashier serves the order on a %s',
  async (name, device) => {
    till = await openCounter(device, '1 号收银台')
    const guest = await openDevice(phone)
    await guest.goto(`${shop.address}/sandbox/guest/`)
    const before = await Promise.all([counterPrinter, bar, labels].map(async (id) => (await papersOf(id)).length))
    await orderFood(guest, '1 号收银台', { '茉莉花茶 热': 2, '栗子蛋糕 切块': 1 })
    await guest.getByText('已下单').waitFor()
    const { ticketNo, billCode } = foodOrders(shop.sandbox.world).at(-1)!
    await expect.poll(() => heard(till), { timeout: 15_000 }).toContain('/static/mobilePOS/orderReminder.mp3')

    await tap(till, '更多')
    await till.getByRole('button', { name: '点餐中心' }).click()
    await till.getByText(String(ticketNo), { exact: true }).waitFor()
    await look(till, `guest-orders-${name}`)
    await till.getByText(String(ticketNo), { exact: true }).click()
    await till.getByText('栗子蛋糕').waitFor()
    await look(till, `guest-order-${name}`)
    await till.getByRole('button', { name: '接单', exact: true }).last().click()
    await guest.getByText('商家已接单').first().waitFor()
    for (const [at, id] of [counterPrinter, bar, labels].entries()) await comesOut(id, before[at] + [1, 1, 2][at])
    expect((await papersOf(bar)).join()).toContain('茉莉花茶')
    expect((await papersOf(counterPrinter)).join()).toContain(billCode)

    await till.getByRole('tab', { name: /备餐中/ }).click()
    await till.getByText(String(ticketNo), { exact: true }).waitFor()
    await tap(till, '备餐完成')
    await guest.getByText('餐品已备好').first().waitFor()
    await look(guest, `guest-${name}`)
    expect(await papersOf(labels)).toHaveLength(before[2] + 2)
  },
)

test('each kitchen ticket prints once, even if its printer was off or the app closed meanwhile', async () => {
  till = await openCounter(terminal, '1 号收银台')
  const guest = await openDevice(phone)
  await guest.goto(`${shop.address}/sandbox/guest/`)
  await orderFood(guest, '1 号收银台', { '美式咖啡 热': 1 })
  await guest.getByText('已下单').waitFor()
  const before = await Promise.all([counterPrinter, bar, labels].map(async (id) => (await papersOf(id)).length))
  await turn(bar, 'off')
  await tap(till, '更多')
  await till.getByRole('button', { name: '点餐中心' }).click()
  await tap(till, '接单')
  await till.getByText('后厨单没有打印').last().waitFor({ timeout: 40_000 })
  await look(till, 'guest-orders-printer-off')
  await turn(bar, 'on')
  await tap(till, '重新打印')
  for (const [at, id] of [counterPrinter, bar, labels].entries()) await comesOut(id, before[at] + 1)

  await orderFood(guest, '1 号收银台', { '美式咖啡 热': 1 })
  await till.getByRole('button', { name: '接单', exact: true }).waitFor()
  // The order is accepted, but the answer never arrives.
  const taken = till.waitForResponse(/UpdateQrFoodStatus/)
  await till.evaluate(() => {
    const { fetch } = window
    window.fetch = async (input, init) => {
      const reply = await fetch(input, init)
      return String(input).includes('UpdateQrFoodStatus') ? new Promise(() => {}) : reply
    }
  })
  await tap(till, '接单')
  await taken
  await till.reload()
  for (const [at, id] of [counterPrinter, bar, labels].entries()) await comesOut(id, before[at] + 2, 75_000)
  await till.waitForTimeout(11_000)
  expect(await papersOf(bar)).toHaveLength(before[1] + 2)
})

test('a counter that accepts orders automatically prints within 15 s and offers no sold-out goods', async () => {
  till = await openCounter(phone, '2 号收银台')
  const guest = await openDevice(phone)
  await guest.goto(`${shop.address}/sandbox/guest/`)
  const before = (await papersOf(counterPrinter)).length
  await orderFood(guest, '2 号收银台', { '美式咖啡 冰': 1 })
  await guest.getByText('已下单').waitFor()
  await comesOut(counterPrinter, before + 1)
  await guest.getByText('商家已接单').first().waitFor()
  expect(await heard(till)).toContain('/static/mobilePOS/orderReminder.mp3')
  expect(await guest.getByLabel('羊毛围巾 灰格').isDisabled()).toBe(true)
})
