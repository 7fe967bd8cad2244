import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { stockcount } from '../../server/sandbox/bills/stockcount'
import { billsOf } from '../../server/sandbox/engine/bills'
import { stock } from '../../server/sandbox/engine/stock'
import { orders } from '../../server/sandbox/till/orders'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { moveClock } from '../support/moveClock.mjs'
import {
  beginSelling,
  closeBrowser,
  installs,
  look,
  openDevice,
  phone,
  signIn,
  startServer,
  tap,
  typeCode,
} from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

const onPage = (page: Page, name: string) => page.locator(`[data-route="pages/${name}"]`)
const goTo = async (page: Page, name: string, query = '') => {
  await page.evaluate((address) => void (location.hash = address), `/pages/${name}${query}`)
  await onPage(page, name).waitFor()
}

/** Signs in as a user who belongs to this group. Ids and codes are the same in all groups. */
async function signInFor(groupId: number, page: Page) {
  await page.unrouteAll({ behavior: 'ignoreErrors' })
  await page.route('**/OuManagement/GetWithCurrentUser*', async (route) => {
    const reply = await route.fetch()
    const body = (await reply.json()) as { result: object }
    await route.fulfill({ response: reply, json: { ...body, result: { ...body.result, groupId } } })
  })
  await page.getByText('manager@demo.com').click()
  await onPage(page, 'home/home').waitFor()
}
async function signOut(page: Page) {
  await goTo(page, 'Buyer/person/person')
  // Waits for this row, because it appears late and moves the button.
  await page.locator('.person').getByText('会员', { exact: true }).waitFor()
  await tap(page, '退出登录')
  await page.getByRole('alertdialog').getByRole('button', { name: '退出登录' }).click()
  await onPage(page, 'login/login').waitFor()
}
/** The app is closed and opened again. */
async function reopen(page: Page) {
  const next = await page.context().newPage()
  await page.close()
  await next.goto(shop.address)
  return next
}

test('a downloaded order can be counted offline, even unopened, and no other group sees the counts', async () => {
  const { world } = shop.sandbox
  const bill = billsOf(world, stockcount).at(-1)!
  Object.assign(bill, { firstCheckStatus: 0, countStatus: 1, createdTime: new Date().toISOString() })
  const counted = bill.lines.reduce((sum, { firstQty }) => sum + Number(firstQty), 0)
  const page = await openDevice({ ...phone, ...installs })
  await signIn(page, shop.address, 'manager')
  await page.evaluate(() => navigator.serviceWorker.ready)
  await goTo(page, 'inv/dataSync/dataSync')
  for (const kind of ['商品资料', '盘点单'])
    await onPage(page, 'inv/dataSync/dataSync').getByText(kind, { exact: true }).click()
  await tap(page, '下载')
  await page.getByText('以本机明细为准').click()
  await tap(page, '确定')
  await page.getByText('数据同步完成').waitFor()

  const order = 'inv/stocktakingOrder/stocktakingOrderDetail/stocktakingOrderDetail'
  const openOrder = async () => {
    await goTo(page, 'inv/stocktakingOrder/stocktakingOrderList', '?type=1')
    await page.getByText(bill.billCode).click()
    await onPage(page, order).waitFor()
  }
  const pieces = (qty: number) => onPage(page, order).getByText(`${qty} 件`).first().waitFor()
  await page.context().setOffline(true)
  await openOrder()
  await tap(page, '扫描')
  await page.getByRole('button', { name: /^确定/ }).waitFor()
  await typeCode(page, catalogue(world).skus[0].barcode)
  await page.getByText(`确定（${counted + 1} 件）`).click()
  await pieces(counted + 1)
  await page.context().setOffline(false)

  await signOut(page)
  await signInFor(2, page)
  await openOrder()
  await pieces(counted)
  await look(page, 'many-hands-other-group')
  await signOut(page)
  await signInFor(1, page)
  await openOrder()
  await pieces(counted + 1)
})

test('a till whose clock is a day behind books sales today, and a half-paid one waits for its group', async () => {
  const { world } = shop.sandbox
  const sku = catalogue(world).skus.find(
    ({ skuId, uniqueMgt, lotMgt, retailPrice }) =>
      !uniqueMgt && !lotMgt && retailPrice > 20 && stock(world).qty(21, skuId) > 4,
  )!
  let page = await openDevice(phone)
  await page.context().addInitScript(moveClock, -86_400_000)
  await signIn(page, shop.address, 'manager')
  await page.getByText('设备时间或时区不准').waitFor()
  await beginSelling(page)
  await typeCode(page, sku.barcode)
  await page.getByText('共 1 件').waitFor()
  const pay = async (amount: number) => {
    await page.getByRole('button', { name: '现金' }).first().click()
    for (const digit of String(amount)) await page.locator('.van-key', { hasText: new RegExp(`^${digit}$`) }).click()
    await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
  }
  await tap(page, '结算')
  await pay(10)
  await page.getByText('10.00').first().waitFor()
  await look(page, 'many-hands-half-paid')

  page = await reopen(page)
  await signInFor(2, page)
  await beginSelling(page)
  page = await reopen(page)
  await signInFor(1, page)
  await page.getByText('POS', { exact: true }).first().click()
  await tap(page, '开始收银')
  await onPage(page, 'mobilePOS/paymentInterface/paymentInterface').waitFor()
  const already = orders(world).length
  await pay(1000)
  await tap(page, '完成收款')
  await expect.poll(() => orders(world).length).toBe(already + 1)
  const made = orders(world).at(-1) as unknown as { billDate: string }
  expect(Math.abs(Date.parse(made.billDate) - Date.now())).toBeLessThan(60_000)
})
