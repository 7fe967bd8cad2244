import type { BrowserContextOptions, Page } from 'playwright-core'
import { afterAll, afterEach, beforeEach, expect, test } from 'vitest'
import { closeBrowser, look, openDevice, phone, setClock, signIn, square, startServer, tablet, tap } from './shop'

// Set to December, because in the first days of a year either no organisation has low figures, or all of them do.
setClock('2026-12-18T02:00:00Z')

let chain: Awaited<ReturnType<typeof startServer>>
beforeEach(async () => void (chain = await startServer({ sandbox: { pastSales: true, passwordKey: '5f'.repeat(32) } })))
afterEach(() => void chain.stop())
afterAll(closeBrowser)

const low = (page: Page) => page.getByRole('button', { name: '低新客', exact: true })
const counted = async (page: Page) => parseInt((await low(page).locator('b').textContent())!)
const shares = (page: Page) => page.locator('.low-table tbody td:last-child').allTextContents()

test.each([
  ['phone', phone],
  ['tablet', tablet],
] as [string, BrowserContextOptions][])(
  "on a %s a manager finds low figures, sets a limit, and confirms a delivery on the group's home",
  async (name, device) => {
    const page = await openDevice(device)
    await signIn(page, chain.address, 'chain', { first: square })
    await tap(page, '首页')
    // The sandbox calculates its years with the first request.
    await expect.poll(() => counted(page), { timeout: 20_000 }).toBeGreaterThan(0)
    const before = await counted(page)
    await look(page, `dashboards-${name}`)

    await low(page).click()
    await tap(page, '本年新客-升序')
    await tap(page, '份额-升序')
    await expect.poll(async () => (await shares(page)).length).toBe(before)
    const sorted = (await shares(page)).map(parseFloat)
    expect(sorted).toEqual([...sorted].sort((one, other) => one - other))
    await look(page, `dashboards-low-${name}`)
    const organisation = (await page.locator('.low-table td button').first().textContent())!
    await tap(page, organisation)
    await page.frameLocator('iframe').getByText(organisation).waitFor()
    for (let step = 0; step < 2; step++) await page.goBack()

    // With the changed limit, all organisations of the area have low figures.
    await tap(page, '低指标组织说明')
    await page.getByRole('tab', { name: '华南战区' }).click()
    await page.getByLabel('低新客份额（%）').fill('100')
    await tap(page, '保存')
    await expect.poll(() => counted(page)).toBe(before + 1)

    await page.locator('.home-choice').click()
    await tap(page, '集团首页')
    await page.locator('.dashboard-choice').click()
    await page.getByRole('dialog').getByText('杭州分公司').click()
    await page.locator('.kpi').first().click()
    await page.locator('.place-line', { hasText: '杭州分公司' }).waitFor()
    await look(page, `dashboards-inquiry-${name}`)
    await page.goBack()

    const supplier = (await page
      .locator('.customer-account', { hasText: /收货确认 \d/ })
      .first()
      .locator('header b')
      .textContent())!
    const receipts = page.locator('.customer-account', { hasText: supplier }).getByRole('button', { name: /^收货确认/ })
    /** The number of open tasks, which is missing if there are none. */
    const pending = async () => Number((await receipts.textContent())!.replace(/\D/g, ''))
    const waiting = await pending()
    await receipts.click()
    await page.locator('.receipt-row').first().click()
    await tap(page, '确认')
    await tap(page, '确定')
    await page.locator('[data-route="pages/financial/receiptConfirmation/detail"]').waitFor()
    await page.goBack()
    await page.locator('.home-choice', { hasText: '集团首页' }).waitFor()
    await expect.poll(async () => ((await receipts.count()) ? pending() : waiting)).toBe(waiting - 1)
    await look(page, `dashboards-customer-${name}`)
  },
)
