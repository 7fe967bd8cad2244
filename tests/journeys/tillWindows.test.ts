import type { Page } from 'playwright-core'
import { afterAll, expect, test } from 'vitest'
import { orders } from '../../server/sandbox/till/orders'
import { beginSelling, closeBrowser, openDevice, phone, plainGoods, signIn, startServer, tap, typeCode } from './shop'

const shop = await startServer()
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})
const { world } = shop.sandbox
const shirt = plainGoods(world)[0]
const pieces = (page: Page, count: number) => page.locator('.cart-sum', { hasText: `共 ${count} 件` }).waitFor()

async function openTill() {
  const page = await openDevice(phone)
  await signIn(page, shop.address, 'manager', { remembered: true })
  await beginSelling(page)
  return page
}

/** Keeps the browser's database busy until the page is closed. */
const keepDiskBusy = (page: Page) =>
  page.evaluate(async () => {
    const request = indexedDB.open('values')
    await new Promise((resolve) => (request.onsuccess = resolve))
    const store = request.result.transaction('texts', 'readwrite').objectStore('texts')
    const goOn = () => void (store.get('').onsuccess = goOn)
    goOn()
  })

test('a till reloaded while its disk is busy has every scanned piece, and nothing outdated', async () => {
  const page = await openTill()
  await typeCode(page, shirt.barcode)
  await pieces(page, 1)
  await keepDiskBusy(page)
  await typeCode(page, shirt.barcode)
  await pieces(page, 2)
  await page.waitForTimeout(1000)
  // Notes what the page leaves in storage, as the next page finds it.
  await page.addInitScript(() => {
    const left = Object.entries(localStorage).filter(([name]) => name.startsWith('left:'))
    if (left.length) sessionStorage.setItem('left', JSON.stringify(left))
  })
  await page.reload()
  await pieces(page, 2)

  await typeCode(page, shirt.barcode)
  await pieces(page, 3)
  await page.waitForTimeout(2000)
  // A killed browser may restore entries that were removed a moment ago.
  await page.evaluate(() => {
    for (const [name, text] of JSON.parse(sessionStorage.getItem('left')!) as [string, string][])
      localStorage.setItem(name, text)
  })
  await page.reload()
  await pieces(page, 3)
  await page.close()
})

test('a sale finished in one window is finished in the other, which opens once the till is free', async () => {
  const page = await openTill()
  await typeCode(page, shirt.barcode)
  await pieces(page, 1)
  await page.waitForTimeout(2000)
  const other = await page.context().newPage()
  await other.goto(`${shop.address}/#/pages/mobilePOS/POSCashier/POSCashier`)
  await other.getByText('收银台已在另一个窗口打开').waitFor()

  await tap(page, '结算')
  await page.getByRole('button', { name: '现金' }).click()
  for (const digit of '500') await page.locator('.van-key', { hasText: new RegExp(`^${digit}$`) }).click()
  await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
  await tap(page, '完成收款')
  await page.locator('.last-sale').waitFor()
  expect(orders(world)).toHaveLength(1)
  await page.waitForTimeout(2000)
  await page.close()

  await other.getByText('扫描商品开始收银').waitFor()
})
