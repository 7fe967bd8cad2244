import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { closeBrowser, look, openDevice, phone, signIn, square, startServer, tablet, tap } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

const toDos = (page: Page) => page.locator('.message-tiles button', { hasText: '待办事项' })
const waiting = async (page: Page) => Number(await toDos(page).locator('b').textContent())

test('a bill that a store sends for review appears in the office’s to-dos, and opens from there', async () => {
  const manager = await openDevice(phone)
  await signIn(manager, shop.address, 'manager')
  await manager.goto(`${shop.address}/#/pages/inv/applicationForAllocation/applicationForAllocationList`)
  await manager.getByRole('tab', { name: '未送审' }).click()
  await manager.locator('.bill-card').first().click()
  await tap(manager, '送审')
  await manager.locator('.bill-head', { hasText: '已送审' }).waitFor()
  const billCode = (await manager.locator('.bill-head strong').textContent())!

  const office = await openDevice(phone)
  await signIn(office, shop.address, 'office')
  await expect.poll(() => waiting(office)).toBeGreaterThan(0)
  const before = await waiting(office)
  await toDos(office).click()
  await office.getByPlaceholder('搜索').fill(billCode)
  await office.getByPlaceholder('搜索').press('Enter')
  await office.locator('.message-card', { hasText: billCode }).click()
  await office.getByText('送审人：').waitFor()
  await look(office, 'day-to-do')
  await tap(office, '查看详情')
  await office.locator('.bill-head', { hasText: billCode }).waitFor()
  await tap(office, '审核')
  await tap(office, '确定')
  await office.locator('.bill-head', { hasText: '已生效' }).waitFor()
  for (let page = 0; page < 2; page++) await office.goBack()
  // Done: it is no longer in the list.
  await office.locator('.message-card', { hasText: billCode }).waitFor({ state: 'detached' })
  await office.goBack()
  await expect.poll(() => waiting(office)).toBe(before - 1)
})

test('a chain user adds a favourite, changes the phone number and sets return rules for two shops', async () => {
  const page = await openDevice(tablet)
  await signIn(page, shop.address, 'chain', { first: square })
  await tap(page, '添加')
  await page.locator('.square-menu', { hasText: '运营参数' }).getByRole('button').click()
  await tap(page, '完成')
  await page.locator('.favourite', { hasText: '运营参数' }).waitFor()
  await look(page, 'day-square')

  await tap(page, '我的')
  await page.getByText('手机号码').click()
  const enterCode = async () => {
    await tap(page, '获取验证码')
    await page.getByText(/s后重新发送/).waitFor()
    await page.getByLabel('验证码').fill('1234')
  }
  await enterCode()
  await tap(page, '下一步')
  await page.getByLabel('新手机号').fill('13900139000')
  await enterCode()
  await tap(page, '确认修改')
  await page.locator('.cell', { hasText: '手机号码' }).getByText('13900139000').waitFor()

  // The favourite is still there on the next day.
  await page.reload()
  await tap(page, '服务广场')
  await page.locator('.favourite', { hasText: '运营参数' }).getByRole('button').click()
  await page.getByText('退货规则').click()
  await tap(page, '批量设置')
  await page.getByLabel('退货方式').click()
  await page.getByText('三十天换新').click()
  await expect.poll(() => page.getByLabel('退货天数').inputValue()).toBe('30')
  await tap(page, '选择店铺')
  for (const name of ['解放路店', '滨江店']) await page.locator('.sheet').getByText(name, { exact: true }).click()
  await tap(page, '确定（2）')
  for (const name of ['解放路店', '滨江店'])
    await page.locator('.shop-params', { hasText: name }).getByText('三十天换新').waitFor()
  await look(page, 'day-parameters')
  expect(await page.locator('.shop-params', { hasText: '人民路店' }).textContent()).toContain('七天无理由')
})
