import { afterAll, expect, test } from 'vitest'
import { closeBrowser, look, openDevice, phone, signIn, startServer, tablet, tap } from './shop'

const server = await startServer({ sandbox: { passwordKey: '5f'.repeat(32), pastSales: true } })
afterAll(async () => {
  await closeBrowser()
  server.stop()
})

async function open(kind: typeof phone, account: string) {
  const page = await openDevice(kind)
  await signIn(page, server.address, account)
  await page.getByText('查询', { exact: true }).first().click()
  const figure = page.locator('.figures dd:visible').first()
  return {
    page,
    figure,
    report: (name: string) => tap(page, name),
  }
}

test("the office sees yesterday's sales down to the goods, and which shops were better last year", async () => {
  const { page, figure, report } = await open(phone, 'office')
  await report('每日业绩')
  await page.getByRole('tab', { name: '昨日' }).click()
  await page.getByRole('button', { name: /华东战区/ }).click()
  const total = await figure.innerText()
  await page.getByText('浙江省').click()
  await page.locator('.app-table tbody tr').nth(3).waitFor()
  await look(page, 'yesterdaysProvince')
  await page.goBack()
  await page.goBack()
  // Another report has the same amount.
  await report('单店日销售')
  await page.getByRole('tab', { name: '按汇总' }).waitFor()
  await page.getByRole('tab', { name: '昨日' }).last().click()
  await page.getByText(`¥${total.replace('元', '')}`).waitFor()
  await page.goBack()
  await report('零售分析')
  // Chooses another period, because this month has no figures on its first day.
  await page
    .getByRole('button', { name: /\d – |\d\d-\d\d$/ })
    .filter({ visible: true })
    .click()
  await tap(page, '上一年')
  await tap(page, '12月')
  await page.locator('.figure-table .worse').first().waitFor()
  await look(page, 'retailInquiry')
})

test('on a tablet the manager opens an order beside the list, and only sees their own shop everywhere', async () => {
  const { page, report } = await open(tablet, 'manager')
  await report('销售明细')
  await page.locator('tbody tr').first().click()
  await page.getByText('订单详情').waitFor()
  await page.locator('.order-payments').waitFor()
  await look(page, 'orderBesideList')
  await page.goBack()
  await page.goBack()
  await report('店铺收款分析')
  // There is no other shop to choose.
  await page.getByText('人民路店', { exact: true }).last().waitFor()
  expect(await page.getByRole('button', { name: '人民路店', exact: true }).count()).toBe(0)
})

test('a filter with a long name keeps its cross visible', async () => {
  const { page, report } = await open(phone, 'office')
  await report('单店日销售')
  await tap(page, '筛选')
  await page.getByRole('dialog').getByText('组织', { exact: true }).click()
  await page.getByText('华东公司', { exact: true }).click()
  await page.getByRole('button', { name: /^保存/ }).click()
  await tap(page, '确定')
  const pill = page.locator('.list-narrowings button span')
  const [whole, cross] = [await pill.boundingBox(), await pill.locator('svg').boundingBox()]
  expect(cross!.x + cross!.width).toBeLessThan(whole!.x + whole!.width)
  await look(page, 'longNarrowing')
})

test('a long table scrolls as far as the finger, and cards beside an order begin where the table was', async () => {
  const { page, report } = await open(tablet, 'office')
  await report('销售明细')
  const table = page.locator('.app-table:visible')
  const finger = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', y?: number) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints: y ? [{ x: 500, y }] : [] })
  const placeOf = async (code: string) => (await table.getByText(code).boundingBox())!.y
  const below = () => table.evaluate((it) => it.scrollHeight - it.scrollTop - it.clientHeight)
  for (let drag = 0; drag < 12; drag++) {
    // Waits until more rows are loaded, because they come ten at a time.
    await expect.poll(below).toBeGreaterThanOrEqual(400)
    const code = await page.evaluate(() => document.elementFromPoint(500, 700)!.closest('tr')!.cells[0].innerText)
    const before = await placeOf(code)
    await touch('touchStart', 700)
    for (let y = 690; y >= 300; y -= 30) await touch('touchMove', y)
    await page.waitForTimeout(150)
    await touch('touchEnd')
    const moved = before - (await placeOf(code))
    expect(moved, `drag ${drag}`).toBeGreaterThan(300)
    expect(moved, `drag ${drag}`).toBeLessThan(460)
  }
  expect(await table.evaluate((it) => it.scrollTop)).toBeGreaterThan(60 * 44)
  const code = await page.evaluate(() => document.elementFromPoint(500, 500)!.closest('tr')!.cells[0].innerText)
  await table.getByText(code).click()
  const card = page.locator('.list-card.chosen')
  await card.waitFor()
  expect((await card.boundingBox())!.y).toBeLessThan(700)
  await page.goBack()
  await table.getByText(code).waitFor()
  expect(await placeOf(code)).toBeLessThan(700)
})
