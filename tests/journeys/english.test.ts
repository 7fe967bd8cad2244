import { readdirSync, readFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { stockcount } from '../../server/sandbox/bills/stockcount'
import { billsOf } from '../../server/sandbox/engine/bills'
import { orders } from '../../server/sandbox/till/orders'
import { closeBrowser, look, openDevice, phone, plainGoods, startServer, tap, typeCode } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

/** The English texts of buttons, from the app itself and from the chain's text pack. */
const words: Record<string, string> = Object.assign(
  {},
  ...['src/english/', 'server/sandbox/english/'].flatMap((folder) =>
    readdirSync(folder)
      .filter((name) => name.endsWith('.json'))
      .map((name) => JSON.parse(readFileSync(folder + name, 'utf8')) as object),
  ),
)
const press = (page: Page, key: string) => tap(page, words[key])

/**
 * Opens a device that shows English. `isEnglish` checks that its page has no Chinese texts, except for names that the back
 * end has sent.
 */
async function openEnglishDevice(account: string, locale = 'en-US') {
  const page = await openDevice({ ...phone, locale })
  let names = ''
  page.on('response', (response) => {
    if (/\/api\//.test(response.url())) void response.text().then((text) => (names += text), String)
  })
  async function chinese() {
    const texts = await page.evaluate(() => {
      const seen: string[] = []
      for (const element of document.body.querySelectorAll<HTMLElement>('*')) {
        if (!element.getClientRects().length) continue
        const own = [...element.childNodes].filter((node) => node.nodeType === Node.TEXT_NODE)
        seen.push(own.map((node) => node.textContent).join(''))
        for (const name of ['aria-label', 'placeholder']) seen.push(element.getAttribute(name) ?? '')
      }
      return seen
    })
    return texts.filter((text) => text.match(/\p{Script=Han}+/gu)?.some((part) => !names.includes(part)))
  }
  await page.goto(shop.address)
  await page.getByPlaceholder('Phone number or account').fill(`${account}@demo.com`)
  await page.getByPlaceholder('Password').fill('demo1234')
  await page.getByLabel('I accept').check()
  await tap(page, 'Sign in')
  await page.locator('[data-route="pages/home/home"]').waitFor()
  return {
    page,
    isEnglish: async (name: string) => {
      await look(page, `english-${name}`)
      await expect.poll(chinese, { message: name }).toEqual([])
    },
    open: (address: string) => page.evaluate((hash) => void (location.hash = hash), address),
  }
}

test('somebody who reads no Chinese sells, hears why nothing was printed, counts and sends goods', async () => {
  const { world } = shop.sandbox
  const [shirt] = plainGoods(world).filter(({ retailPrice }) => retailPrice < 400)
  const { page, isEnglish, open } = await openEnglishDevice('manager')
  await isEnglish('launcher')

  await page.getByText('POS', { exact: true }).first().click()
  await press(page, 'startSelling')
  await page.getByText(words.scanToBegin).waitFor()
  await isEnglish('till')
  await typeCode(page, shirt.barcode)
  await page.locator('.cart-line').waitFor()
  await typeCode(page, '4711')
  await page.locator('.cart-sum').waitFor()
  await isEnglish('cart')
  await press(page, 'Settlement')
  // One code didn't count, and the user confirms that.
  await page.locator('.dialog .main').click()
  await page.getByRole('button', { name: 'Cash' }).click()
  await page.locator('.van-key', { hasText: /^9$/ }).click({ clickCount: 3 })
  await page.locator('.number-pad').getByRole('button', { name: words.ConfirmButton }).click()
  await isEnglish('payment')
  await press(page, 'finishPayment')
  await page.locator('.last-sale').waitFor()
  await page.locator('.failed-papers').waitFor()
  await isEnglish('not printed')
  // The stored text is Chinese, because colleagues read it in Chinese.
  expect(orders(world).at(-1)!.scPayList[0].paymentName).toBe('现金')

  const order = billsOf(world, stockcount).findLast((bill) => bill.firstCheckStatus === 0)!
  const count = 'pages/inv/stocktakingOrder/stocktakingOrderDetail/stocktakingOrderDetail'
  await open(`/${count}?id=${order.id}&billCode=${order.billCode}&type=1`)
  await page.locator(`[data-route="${count}"]`).getByText(order.billCode).first().waitFor()
  await isEnglish('count')
  await press(page, 'Scan')
  await typeCode(page, shirt.barcode)
  await isEnglish('counting')

  const office = await openEnglishDevice('office', 'de-DE')
  await office.open('/pages/inv/transferOutOfStock/transferOutOfStockList')
  await press(office.page, 'Add')
  await press(office.page, 'manualAdd')
  for (const [field, warehouse] of [
    ['transferStockName', '中心仓'],
    ['inStockName', '人民路店仓'],
  ]) {
    await office.page.getByRole('button', { name: words[field] }).click()
    const choices = office.page.locator('[data-route="pages/inv/select/select"]')
    await choices.getByText(warehouse, { exact: true }).click()
    await choices.waitFor({ state: 'detached' })
  }
  await press(office.page, 'Scan')
  await office.page.getByRole('button', { name: new RegExp(`^${words.ConfirmButton}`) }).waitFor()
  await typeCode(office.page, shirt.barcode)
  await office.page.getByRole('button', { name: new RegExp(`^${words.ConfirmButton}.*1`) }).click()
  await office.isEnglish('transfer')
  await press(office.page, 'Send')
  await press(office.page, 'Audit')
  await office.isEnglish('transfer sent')
})
