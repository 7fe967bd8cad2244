import type { Page } from 'playwright-core'
import { afterAll, expect, test } from 'vitest'
import { closeBrowser, look, openDevice, phone, setClock, signIn, startServer, tap } from './shop'

// Set to a time when the shops are closed, so that today's total can't change between two checks.
setClock(`${new Date().toISOString().slice(0, 10)}T15:00:00Z`)

const app = await startServer({ sandbox: { passwordKey: '5f'.repeat(32), pastSales: true } })
afterAll(async () => {
  await closeBrowser()
  app.stop()
})

const numberOf = (text: string) => parseFloat(text.replaceAll(',', ''))
/** The figures of a card, by their labels. */
async function figuresOf(page: Page, title: string) {
  const card = page.locator('.figures', { hasText: title }).filter({ visible: true }).first()
  await card.locator('dd').first().filter({ hasText: /\d/ }).waitFor()
  return (await card.locator('dd').allInnerTexts()).map(numberOf)
}
const rowOf = (page: Page, name: string) =>
  page.locator('tbody tr', { hasText: name }).filter({ visible: true }).first()
const cardOf = (page: Page, name: string) =>
  page.locator('.list-card', { hasText: name }).filter({ visible: true }).first()
const openReport = async (page: Page, name: string) => {
  await page.getByText('查询', { exact: true }).first().click()
  await tap(page, name)
}

test("the office sees the whole company, from a war zone down to a wholesale customer's shop", async () => {
  const page = await openDevice(phone)
  await signIn(page, app.address, 'office')
  await tap(page, 'BI')
  const [today] = await figuresOf(page, '总销售额')
  await page.locator('.figures', { hasText: '总销售额' }).getByRole('button').click()
  const [all, retail, wholesale] = await figuresOf(page, '销售总览=零售+批销')
  expect([all, retail + wholesale]).toEqual([today, expect.closeTo(today, 2)])
  await look(page, 'company-sales')
  await page.goBack()

  await page.locator('.figures', { hasText: '订单金额' }).getByRole('button').click()
  const lastMonth = () => page.getByRole('tab', { name: '上月' }).filter({ visible: true }).click()
  await page.getByText('发货、退货与未发货占比').waitFor()
  await lastMonth()
  const [ordered] = await figuresOf(page, '订单金额')
  expect(ordered).toBeGreaterThan(10_000)
  await look(page, 'company-wholesale')
  await page.locator('.figures', { hasText: '订单金额' }).filter({ visible: true }).getByRole('button').click()
  for (const [title, place] of [
    ['订单明细', '华东战区'],
    ['华东战区——订单明细', '浙江省'],
  ]) {
    await page.getByRole('heading', { name: title, exact: true }).filter({ visible: true }).waitFor()
    await lastMonth()
    await rowOf(page, place).click()
  }
  await page.getByRole('heading', { name: '浙江省——订单明细' }).waitFor()
  await lastMonth()
  await rowOf(page, '晨光服饰商行').waitFor()
  await look(page, 'company-customers')
  await rowOf(page, '晨光服饰商行').click()
  await page.getByRole('heading', { name: '宁波天一店' }).waitFor()
  expect((await figuresOf(page, '销售汇总'))[0]).toBeGreaterThanOrEqual(0)
  await look(page, 'company-customers-shop')
})

test('a customer sees the pending deliveries, payment dates and balance of their own orders', async () => {
  const page = await openDevice(phone)
  await signIn(page, app.address, 'customer')
  await page.getByText('晨光服饰商行').click()
  await tap(page, '确定')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await openReport(page, '订单跟踪')
  await page.getByRole('heading', { name: /晨光/ }).waitFor()
  const [toCome, ordered, sent] = await figuresOf(page, '待发货数量')
  expect(toCome).toBe(ordered - sent)
  await look(page, 'customer-orders')
  await page.goBack()

  await tap(page, '买断订单跟踪')
  await cardOf(page, '宁波天一店').waitFor()
  expect(await page.locator('.list-card', { hasText: '人民路店' }).count()).toBe(0)
  await page.getByText('上月', { exact: true }).filter({ visible: true }).click()
  await cardOf(page, '宁波天一店').click()
  // On the first of a month, the latest orders of the last month haven't been delivered yet.
  await page.locator('.list-card', { hasText: 'MD' }).filter({ visible: true }).nth(2).click()
  await page.getByText('预计付款日期').nth(1).waitFor()
  expect(await page.locator('.cells', { hasText: '调拨入库单号' }).count()).toBe(2)
  await look(page, 'customer-payment-dates')
  await page.goBack()
  await page.goBack()

  await tap(page, '买断余额查询')
  await page.getByText('上月', { exact: true }).filter({ visible: true }).click()
  const left = async (name: string) => numberOf(await cardOf(page, name).locator('strong').innerText())
  await cardOf(page, '宁波天一店').waitFor()
  const ofShop = await left('宁波天一店')
  await look(page, 'customer-balance')
  await cardOf(page, '宁波天一店').click()
  await cardOf(page, 'MD').waitFor()
  const orders = page.locator('.list-card strong').filter({ visible: true })
  await expect
    .poll(async () => (await orders.allInnerTexts()).map(numberOf).reduce((sum, amount) => sum + amount, 0))
    .toBeCloseTo(ofShop, 2)
})

test('a manager finds a member by spending, sees their points and ends the wait for a jacket', async () => {
  const page = await openDevice(phone)
  await signIn(page, app.address, 'manager')
  await openReport(page, '会员查询')
  await page.getByPlaceholder('会员卡号或手机号').fill('13900000001')
  await page.keyboard.press('Enter')
  await tap(page, '筛选')
  await page.getByLabel('最低累计消费').fill('5000')
  await tap(page, '确定')
  await cardOf(page, '13900000001').waitFor()
  await look(page, 'member-of-5000')
  await page.goBack()
  await tap(page, '积分兑换记录')
  await page.getByPlaceholder('会员卡号或手机号').fill('13900000001')
  await page.keyboard.press('Enter')
  await page.getByText('支付积分：-800').waitFor()
  await page.goBack()
  await tap(page, '缺货意向登记')
  await cardOf(page, '防风冲锋衣').getByRole('switch').click()
  await cardOf(page, '防风冲锋衣').getByText('不提醒').waitFor()
  await look(page, 'member-got-jacket')
})
