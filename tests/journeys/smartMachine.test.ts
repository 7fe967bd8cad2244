import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { agree, closeBrowser, look, openDevice, phone, startServer, tap, typeCode } from './shop'

let house: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (house = await startServer()))
afterAll(async () => {
  house.stop()
  await closeBrowser()
})

const shown = (page: Page, text: string | RegExp) => page.getByText(text).filter({ visible: true }).first().waitFor()
const pick = (page: Page, name: string) =>
  page.getByText(name, { exact: true }).filter({ visible: true }).last().click()
const place = (page: Page, name: string) => page.locator('.bottom-tabs button', { hasText: name }).click()
/** Tells the sandbox what guests do, and what goes wrong. */
const happens = (action: object) =>
  fetch(`${house.address}/sandbox/rooms/actions`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(action),
  }).then((reply) => reply.json())
const state = async () => (await (await fetch(`${house.address}/sandbox/rooms/state`)).json())[0]
const slot = async (machine: number, at: number) => (await state()).machines[machine].slots[at]

test('a robot delivers, a machine is refilled, a stuck order goes by hand, and leftovers return', async () => {
  const page = await openDevice(phone)
  await page.goto(house.address)
  await page.getByPlaceholder('手机号/授权账号').fill('rooms@demo.com')
  await page.getByPlaceholder('密码').fill('demo1234')
  await agree(page)
  await page.getByRole('button', { name: '登录', exact: true }).click()

  await tap(page, '确认选择')
  await shown(page, '请选择场域')
  await page.getByRole('button', { name: /西湖宾馆/ }).click()
  await tap(page, '确认选择')
  await shown(page, '完成率')
  await look(page, 'smartMachine-home')

  await place(page, '配送')
  await tap(page, '新建任务')
  await tap(page, '派出机器人')
  await shown(page, '请选择取物点')
  for (const [row, point] of [
    ['取物点', '布草间'],
    ['目的地', '208 房'],
  ]) {
    await page.locator('button.cell', { hasText: row }).click()
    await tap(page, point)
  }
  await page.getByLabel('配送物件').fill('毛巾')
  await look(page, 'smartMachine-task')
  await tap(page, '派出机器人')
  await shown(page, '布草间 → 208 房')

  // A guest empties a slot of the machine on the first floor.
  const { machines, robots } = await state()
  await happens({ action: 'buy', id: machines[0].id, slotId: machines[0].slots[0].id, qty: 8 })
  await place(page, '智贩机')
  await shown(page, /备货单:/)
  await look(page, 'smartMachine-machines')
  await page.locator('.preparation-card').first().click()
  const socks = page.locator('.goods-line', { hasText: '棉袜三双装' })
  await socks.getByRole('button', { name: '增加' }).click()
  await page.locator('button.cell', { hasText: '出库仓库' }).click()
  await pick(page, '中心仓')
  await tap(page, '确认备货')
  await shown(page, '请先保存修改的数据')
  await pick(page, '确定')
  await tap(page, '保存')
  await shown(page, '保存成功')
  await look(page, 'smartMachine-preparation')
  await tap(page, '确认备货')
  await pick(page, '确定')
  await shown(page, '已确认')
  await page.goBack()
  await page.locator('.machine-card', { hasText: machines[0].vendorCode }).locator('.machine-face').click()
  await look(page, 'smartMachine-refill')
  await tap(page, '确认补货（8）')
  await pick(page, '确定')
  await shown(page, '补货成功')
  expect((await slot(0, 0)).stock).toBe(8)

  // A room orders juice, and the robots get stuck.
  const juice = machines[2].slots[1]
  await happens({ action: 'buy', id: machines[2].id, slotId: juice.id, room: '301 房' })
  const order = async () =>
    (await state()).orders.find((one: { productName: string }) => one.productName === '鲜榨橙汁')
  const { robotName } = await order()
  await happens({ action: 'block', id: robots.find(({ name }: { name: string }) => name === robotName).id })
  await page.locator('[data-route="pages/smartMachine/smartMachine"]').waitFor()
  await place(page, '首页')
  await page.getByRole('button', { name: '消息中心 1' }).click()
  await pick(page, '配送异常')
  await tap(page, '立即处理')
  await shown(page, '机器人卡在电梯口')
  await look(page, 'smartMachine-stuck')
  await tap(page, '人工配送')
  await pick(page, '确定')
  await page.locator('button.cell', { hasText: '中心仓' }).click()
  await pick(page, '确定')
  await page.locator('[data-route$="allChannelsInvoiceReviewModify"]').waitFor()
  await tap(page, '复核')
  await page.getByRole('button', { name: '复核完成' }).waitFor()
  await typeCode(page, juice.barcode)
  await shown(page, /1\s*\/\s*1/)
  await tap(page, '复核完成')
  await tap(page, '完成')
  await shown(page, '已发货')
  while (!(await page.locator('[data-route="pages/smartMachine/deliveryDetail"]').isVisible())) await page.goBack()
  await shown(page, '仓库发货，人工送达')
  expect([(await order()).orderStatusName, (await slot(2, 1)).stock]).toEqual(['已完成', 8])

  while (!(await page.locator('[data-route="pages/smartMachine/smartMachineHome"]').isVisible())) await page.goBack()
  await place(page, '智贩机')
  await page.locator('.menu-tiles .tile', { hasText: '退仓' }).click()
  await page.locator('.goods-line', { hasText: '鲜榨橙汁' }).locator('input[type=checkbox]').uncheck()
  await page.locator('button.cell', { hasText: '退回仓库' }).click()
  await pick(page, '西湖宾馆总仓')
  await look(page, 'smartMachine-return')
  await page.getByRole('button', { name: /^确认退回/ }).click()
  await pick(page, '确定')
  await shown(page, '已调入')
  await page.goBack()
  await shown(page, '鲜榨橙汁')
  await expect.poll(() => page.locator('.goods-line').count()).toBe(1)
})
