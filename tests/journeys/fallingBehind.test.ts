import type { Page } from 'playwright-core'
import { afterAll, expect, test, vi } from 'vitest'
import { closeBrowser, look, openDevice, phone, setClock, signIn, startServer, tap } from './shop'

// A fixed date, because past sales are drawn at random for each day, and in some months no shop falls behind as clearly as
// this journey needs.
setClock('2026-12-18T02:00:00Z')

const app = await startServer({ sandbox: { passwordKey: '5f'.repeat(32), pastSales: true } })
afterAll(async () => {
  await closeBrowser()
  app.stop()
})

const rowOf = (page: Page, name: string) =>
  page.locator('tbody tr', { hasText: name }).filter({ visible: true }).first()
/** The figures of a row, in their order. */
async function figuresOf(page: Page, name: string) {
  await rowOf(page, name).waitFor()
  return (await rowOf(page, name).locator('td.right').allTextContents()).map((text) =>
    parseFloat(text.replaceAll(',', '')),
  )
}
async function openReport(page: Page, name: string) {
  await tap(page, 'BI')
  await page.locator('.figures').first().waitFor()
  await tap(page, '报表')
  await tap(page, name)
}

test('a regional manager finds the shop that falls behind, and the reason', async () => {
  const page = await openDevice(phone)
  await signIn(page, app.address, 'office')
  await tap(page, 'BI')
  await page.getByRole('tab', { name: '上月' }).click()
  const company = page.locator('.figures', { hasText: '零售概况' }).locator('dd').first()
  await company.filter({ hasText: /[1-9]/ }).waitFor()
  const sold = parseFloat((await company.innerText()).replaceAll(',', ''))
  await page.locator('.figures', { hasText: '最佳业务地区' }).getByRole('button').click()
  const theatres = await Promise.all(['华东战区', '华南战区'].map((name) => figuresOf(page, name)))
  expect(theatres[0][0] + theatres[1][0]).toBeCloseTo(sold, 2)
  await rowOf(page, '华东战区').click()
  await rowOf(page, '浙江省').click()
  const rate = (await figuresOf(page, '武林店')).at(-1)!
  expect(Math.abs(rate - 62)).toBeLessThan(10)
  await look(page, 'behind-shops')
  await rowOf(page, '武林店').click()

  // There are as many customers as last year, but each buys less.
  await page.getByRole('button', { name: /当月销售额/ }).click()
  const [now, lastYear] = [await figuresOf(page, '当月'), await figuresOf(page, '去年同期')]
  expect(Math.abs(now[0] / lastYear[0] - 1)).toBeLessThan(0.25)
  expect(now[1]).toBeLessThan(lastYear[1] / 2)
  await look(page, 'behind-month')
  await page.getByRole('tab', { name: '店员业绩' }).click()
  const clerks = await Promise.all(['廖建国', '李子涵'].map((name) => figuresOf(page, name)))
  expect(clerks[1][1]).toBeLessThan(clerks[0][1] / 2)
  for (const level of ['武林店', '浙江省', '华东战区']) {
    await page.goBack()
    await rowOf(page, level).waitFor()
  }
  await page.goBack()
  await page.locator('.figures', { hasText: '最佳业务地区' }).filter({ visible: true }).waitFor()

  // The page with the targets shows the same figures, also in landscape.
  await tap(page, '报表')
  await tap(page, '业绩目标')
  await page.getByRole('tab', { name: '上月' }).click()
  await rowOf(page, '浙江省').waitFor()
  await tap(page, '表格设置')
  await page.getByRole('switch', { name: '隐藏 未完成业绩' }).click()
  await tap(page, '确定')
  await tap(page, '横屏')
  const turned = page.locator('.turned')
  await turned.locator('th', { hasText: '已完成业绩' }).waitFor()
  expect(await turned.getByText('未完成业绩').count()).toBe(0)
  await turned.getByText('浙江省').click()
  expect((await figuresOf(page, '武林店'))[0]).toBe(rate)
  await look(page, 'behind-turned')
  await turned.getByText('武林店').click()
  expect((await figuresOf(page, '李子涵'))[0]).toBe(clerks[1][1])
  await page.goBack()
  await turned.getByText('湖滨店').waitFor()
  await page.goBack()
  await turned.getByText('江苏省').waitFor()
  await page.goBack()
  await vi.waitFor(async () => expect(await turned.count()).toBe(0))
})

test('the store manager only sees their own shop and its staff', async () => {
  const page = await openDevice(phone)
  await signIn(page, app.address, 'manager')
  await openReport(page, '门店排行')
  await page.getByRole('tab', { name: '上月' }).click()
  await rowOf(page, '人民路店').waitFor()
  expect(await page.locator('tbody tr').filter({ visible: true }).count()).toBe(1)
  await rowOf(page, '人民路店').click()
  await page.getByRole('tab', { name: '店员业绩' }).click()
  await rowOf(page, '李敏').or(rowOf(page, '未指定店员')).first().waitFor()
  await look(page, 'behind-manager')
})
