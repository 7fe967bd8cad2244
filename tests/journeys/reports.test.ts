import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { stock } from '../../server/sandbox/engine/stock'
import { orders } from '../../server/sandbox/till/orders'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { beginSelling, closeBrowser, look, openDevice, phone, signIn, startServer, tap, typeCode } from './shop'

let app: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => {
  app = await startServer({ sandbox: { passwordKey: '5f'.repeat(32), pastSales: true } })
})
afterAll(async () => {
  app.stop()
  await closeBrowser()
})

const amountOf = (text: string | null) => Number(/[-\d,]+\.\d\d/.exec(text ?? '')?.[0].replaceAll(',', ''))
const card = (page: Page, title: string) =>
  page.locator('.figures', { hasText: title }).filter({ visible: true }).first()
/** The first figure of a card, once it has loaded. */
async function answerOf(page: Page, title: string) {
  const figure = card(page, title).locator('dd').first()
  await figure.filter({ hasText: /\d/ }).waitFor()
  return amountOf(await figure.textContent())
}
const column = async (page: Page, place: number) =>
  (
    await page
      .locator(`.app-table tbody tr:not(.table-gap) td:nth-child(${place})`)
      .filter({ visible: true })
      .allTextContents()
  ).map(amountOf)
const cents = (amount: number) => Math.round(amount * 100) / 100

test('the manager finds the weak hour and who worked then, and the office sees the same takings', async () => {
  const { world } = app.sandbox
  const coat = catalogue(world).skus.find(
    ({ productName, skuId }) => productName === '短款风衣' && stock(world).qty(21, skuId) > 0,
  )!
  const page = await openDevice(phone)
  await signIn(page, app.address, 'manager')
  await tap(page, 'BI')
  const before = await answerOf(page, '销售汇总')
  await look(page, 'bi-today')

  const till = await openDevice(phone)
  await signIn(till, app.address, 'manager')
  await beginSelling(till)
  await typeCode(till, coat.barcode)
  await till.getByText('共 1 件').waitFor()
  await till.getByRole('button', { name: /整单.*可选/ }).waitFor()
  await tap(till, '结算')
  await till.getByRole('button', { name: '现金' }).click()
  for (const digit of '900') await till.locator('.van-key', { hasText: new RegExp(`^${digit}$`) }).click()
  await till.locator('.number-pad').getByRole('button', { name: '确定' }).click()
  await tap(till, '完成收款')
  await till.locator('.last-sale').waitFor()
  const sold = Number(orders(world).at(-1)!.payamount)
  expect(sold).toBeGreaterThan(400)

  await page.getByRole('tab', { name: '今日' }).click()
  await vi.waitFor(async () => expect(await answerOf(page, '销售汇总')).toBe(cents(before + sold)), 10_000)
  await card(page, '最佳商品').getByRole('button').click()
  await page.locator('tbody tr', { hasText: '短款风衣' }).waitFor()
  await page.goBack()

  // The days of last month add up to the month's card.
  await page.getByRole('tab', { name: '上月' }).click()
  await card(page, '销售汇总').locator('.figures-wait').first().waitFor({ state: 'detached' })
  const month = await answerOf(page, '销售汇总')
  await card(page, '销售汇总').getByRole('button').click()
  const table = page.locator('.app-table').filter({ visible: true })
  await table.locator('tbody tr').nth(20).waitFor({ state: 'attached' })
  await vi.waitFor(async () => {
    await table.evaluate((element) => (element.scrollTop = element.scrollHeight))
    expect(cents((await column(page, 3)).reduce((sum, amount) => sum + amount, 0))).toBe(month)
  }, 10_000)
  await look(page, 'bi-month')
  await page.goBack()

  await tap(page, '报表')
  await tap(page, '时段分析')
  await page.getByRole('tab', { name: '上月' }).click()
  await tap(page, '先看低的')
  await tap(page, '按时间')
  await tap(page, '先看低的')
  await tap(page, '表格设置')
  await page.getByRole('switch', { name: '冻结 销售金额' }).click()
  await tap(page, '确定')
  await tap(page, '横屏')
  await page.locator('.turned th.frozen').nth(1).waitFor()
  await look(page, 'bi-turned')
  await page.goBack()
  const weakest = table.locator('tbody tr').first()
  const hour = amountOf(await weakest.locator('td').nth(1).textContent())
  await weakest.click()
  await page.getByRole('cell', { name: '人民路店' }).click()
  await page.getByRole('tab', { name: '按店员', selected: true }).waitFor()
  await vi.waitFor(
    async () => expect(cents((await column(page, 3)).reduce((sum, amount) => sum + amount, 0))).toBe(hour),
    10_000,
  )
  await look(page, 'bi-clerks')

  const office = await openDevice(phone)
  await signIn(office, app.address, 'office')
  await tap(office, 'BI')
  await tap(office, '报表')
  await tap(office, '单店分析')
  await office.getByText('人民路店', { exact: true }).click()
  await answerOf(office, '销售汇总')
  await office.getByRole('tab', { name: '上月' }).click()
  await vi.waitFor(async () => expect(await answerOf(office, '销售汇总')).toBe(month), 10_000)
  await look(office, 'bi-office')
})
