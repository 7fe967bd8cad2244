import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { closeBrowser, openDevice, phone, plainGoods, signIn, startServer, tap, typeCode } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

const choose = (page: Page, name: string) => page.getByRole('dialog').getByRole('button', { name }).click()
const worksFor = (page: Page, name: string) => page.getByRole('heading', { name }).waitFor()

/** Changes to another shop in a second window. The first window works for that shop after it was loaded again. */
async function changeElsewhere(page: Page, name: string) {
  const other = await page.context().newPage()
  await other.goto(shop.address)
  await tap(other, '切换')
  await choose(other, name)
  await worksFor(other, name)
  await other.close()
  await page.getByText('此窗口已停用').waitFor()
  await tap(page, '重新加载')
  await worksFor(page, name)
}

async function arrive() {
  const page = await openDevice(phone)
  await signIn(page, shop.address, 'area', { remembered: true })
  await choose(page, '人民路店')
  await worksFor(page, '人民路店')
  return page
}

test("a new bill isn't continued in another shop, and is there when the user returns to its shop", async () => {
  const page = await arrive()
  const field = (name: string) => page.getByRole('button', { name })
  async function begin() {
    await page.goto(`${shop.address}/#/pages/inv/transferOutOfStock/transferOutOfStockList`)
    await tap(page, '新增')
    await tap(page, '手工新增')
  }
  await begin()
  await field('调入仓库').click()
  await page.getByText('中心仓', { exact: true }).click()
  await field('调入仓库').filter({ hasText: '中心仓' }).waitFor()

  await changeElsewhere(page, '解放路店')
  await begin()
  await field('调出仓库').filter({ hasText: '解放路店仓' }).waitFor()
  expect(await field('调入仓库').textContent()).not.toContain('中心仓')

  await changeElsewhere(page, '人民路店')
  await begin()
  await field('调出仓库').filter({ hasText: '人民路店仓' }).waitFor()
  await field('调入仓库').filter({ hasText: '中心仓' }).waitFor()
})

test('a sale that was left in one shop is finished there, and its user works for that shop again', async () => {
  const page = await arrive()
  async function openTill() {
    await page.getByText('POS', { exact: true }).first().click()
    await tap(page, '开始收银')
  }
  await openTill()
  // A code that comes while the news of changed prices are shown doesn't count.
  for (let news = 1; news <= 2; news++) await tap(page, '确认已知')
  await page.getByText('确认已知').waitFor({ state: 'detached' })
  await typeCode(page, plainGoods(shop.sandbox.world)[0].barcode)
  await page.getByText('共 1 件').waitFor()

  await changeElsewhere(page, '解放路店')
  await openTill()
  await page.getByText('人民路店 1 号收银台还有未结算的商品').waitFor()
  await tap(page, '去完成')
  await tap(page, '开始收银')
  await page.getByText('共 1 件').waitFor()
  const other = await page.context().newPage()
  await other.goto(shop.address)
  await worksFor(other, '人民路店')
})
