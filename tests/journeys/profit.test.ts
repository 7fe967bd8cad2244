import type { Page } from 'playwright-core'
import { afterAll, expect, test, vi } from 'vitest'
import { closeBrowser, look, openDevice, phone, setClock, signIn, startServer, tap } from './shop'

// A fixed date, because past sales are drawn at random for each day, and in some months no shop stands out as this journey needs it.
setClock('2026-12-18T02:00:00Z')

const server = await startServer({ sandbox: { passwordKey: '5f'.repeat(32), pastSales: true } })
afterAll(async () => {
  await closeBrowser()
  server.stop()
})

async function open(account: string, home: string) {
  const page = await openDevice(phone)
  await signIn(page, server.address, account)
  await tap(page, home)
  return page
}
const amountOf = (text: string | null) => Number(/-?[\d,]+\.\d\d/.exec(text ?? '')?.[0].replaceAll(',', ''))
const rows = (page: Page) => page.locator('.app-table tbody tr:visible')
const row = (page: Page, name: string) => rows(page).filter({ hasText: name })
const lastMonth = (page: Page) => page.getByRole('tab', { name: '上月' }).filter({ visible: true }).click()
const answer = (page: Page) => page.locator('.figures dd:visible').first()
const cents = (amount: number) => Math.round(amount * 100) / 100

test('the buyer finds the best-selling coat, where it is sold out, and demand by colour and size', async () => {
  const page = await open('office', 'BI')
  await tap(page, '报表')
  await tap(page, '商品排行')
  await lastMonth(page)
  const coat = page.locator('.ranking-head', { hasText: '羊毛混纺大衣' })
  const amount = amountOf(await coat.locator('strong').textContent())
  expect(amount).toBeGreaterThan(10_000)
  await look(page, 'goodsRanking')
  await page.locator('.ranking-card', { has: coat }).getByRole('button', { name: '店铺排行' }).click()
  await rows(page).first().waitFor()
  await page.goBack()
  await coat.click()
  await page.getByRole('tab', { name: '零售' }).click()
  // Its amount is the same on every level.
  await vi.waitFor(
    async () =>
      expect(amountOf(await page.locator('.figures', { hasText: '期间' }).locator('dd').first().textContent())).toBe(
        amount,
      ),
    10_000,
  )
  await page.getByRole('tab', { name: '库存' }).click()
  await page.getByText('中心仓').waitFor()
  await look(page, 'goodsStock')
  await tap(page, '地区销售')
  await row(page, '华南战区').click()
  await row(page, '福建省').getByText('已售罄').click()
  await row(page, '三坊七巷店').waitFor()
  await look(page, 'soldOut')
  for (const title of ['华南战区', '业务地区-单款商品销售', '羊毛混纺大衣', '商品排行', '报表']) {
    await page.goBack()
    await page.locator('header:visible', { hasText: title }).first().waitFor()
  }

  await tap(page, '商品分析')
  await lastMonth(page)
  for (const [dimension, best] of [
    ['尺码', /^(M|L|XL)/],
    ['颜色', /^黑/],
  ] as const) {
    await page.getByRole('tab', { name: dimension }).click()
    await page.locator('.part-head', { hasText: best }).first().waitFor()
  }
  await look(page, 'colours')
  await page.locator('.part-head').first().click()
  await rows(page).first().waitFor()
})

test("the office finds last month's weakest shop and why, and expenses and days add up", async () => {
  const page = await open('office', '查询')
  await tap(page, '店铺利润')
  await lastMonth(page)
  const area = '福建省'
  const card = page.locator('.fold-card:visible', { hasText: area })
  await card.locator('.fold-head').click()
  await card.locator('td', { hasText: area }).waitFor()
  await look(page, 'profitOfArea')
  await card.getByRole('button', { name: '店铺明细' }).click()
  await page.getByText('店铺名称').waitFor()
  // One shop is closed and only pays its rent, so it is left out.
  const weakestShop = rows(page).filter({ hasNotText: '漳州店' }).first()
  const shop = await weakestShop.locator('td').allTextContents()
  await weakestShop.click()
  await row(page, '羊毛混纺大衣').locator('.worse').first().waitFor()
  await look(page, 'profitOfGoods')
  const left = amountOf(await answer(page).textContent())
  expect(left).toBe(amountOf(shop[1]))
  const gross = amountOf(
    await page
      .locator('.figures:visible div', { hasText: /^毛利[-\d]/ })
      .first()
      .textContent(),
  )
  for (const title of [area, '店铺利润']) {
    await page.goBack()
    await page.locator('header:visible', { hasText: title }).first().waitFor()
  }
  expect(await page.getByRole('tab', { name: '上月', selected: true }).isVisible()).toBe(true)
  await page.goBack()
  await tap(page, '费用报表')
  await lastMonth(page)
  await card.locator('.fold-head').click()
  await card.getByText(shop[0]).click()
  await row(page, '店铺租金').waitFor()
  await vi.waitFor(async () => expect(amountOf(await answer(page).textContent())).toBe(cents(gross - left)), 10_000)
  await look(page, 'expenses')

  await page.goto(`${server.address}/#/pages/BI/retail_gros_profit_analysis/retail_gros_profit_analysis`)
  await page.locator('header:visible', { hasText: '零售毛利分析' }).waitFor()
  await lastMonth(page)
  await rows(page).nth(27).waitFor({ state: 'attached' })
  const total = amountOf(await answer(page).textContent())
  const days = await rows(page).locator('td:nth-child(4)').allTextContents()
  expect(cents(days.map(amountOf).reduce((sum, amount) => sum + amount, 0))).toBe(total)
  await look(page, 'grossProfit')
})

test('the manager sees the goods of their own shop without costs, also with a typed address', async () => {
  const page = await open('manager', 'BI')
  await tap(page, '报表')
  await tap(page, '商品分析')
  await lastMonth(page)
  await page.locator('.part-head').first().waitFor()
  await page.getByRole('button', { name: '展开' }).last().click()
  expect(await page.locator('.part-card').allTextContents()).not.toContain('成本')
  expect(
    await page
      .getByText(/毛利|成本/)
      .filter({ visible: true })
      .count(),
  ).toBe(0)
  await look(page, 'managersGoods')
  for (const [address, refusal] of [
    ['pages/BI/retail_gros_profit_analysis/retail_gros_profit_analysis', '您没有查看权限'],
    ['pages/Report/biStoreProfitReport/biStoreProfitReportList', '您没有查看权限'],
    ['pages/GrossMargin/GrossMargin', '毛利只对总部开放'],
  ]) {
    await page.goto(`${server.address}/#/${address}`)
    await page.locator(`[data-route="${address}"]`).getByText(refusal).waitFor()
  }
})
