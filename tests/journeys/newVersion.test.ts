import { cpSync, readFileSync, writeFileSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { afterAll, expect, test } from 'vitest'
import { orders } from '../../server/sandbox/till/orders'
import {
  beginSelling,
  look,
  newFolder,
  openOwnDevice,
  phone,
  plainGoods,
  signIn,
  startServer,
  tap,
  typeCode,
} from './shop'

/** A copy of the built app whose first page can be changed. */
const site = newFolder()
cpSync('dist', site, { recursive: true })

/** Publishes a version. Its name is in the first page, so that browsers notice the change. */
function release(version: string) {
  const built = (name: string) => readFileSync(join('dist', name), 'utf8')
  writeFileSync(
    join(site, 'index.html'),
    built('index.html').replace('<head>', `$&<meta name="version" content="${version}">`),
  )
  writeFileSync(join(site, 'sw.js'), built('sw.js').replace('url:"index.html",revision:"', `$&${version}`))
}
const versionOf = (page: Page) => page.locator('meta[name=version]').getAttribute('content')

release('first')
const shop = await startServer({ dist: site })
afterAll(() => shop.stop())
// Deleted here, because the folder is as large as the app, and there would be no time to delete it when the process ends.
afterAll(() => rm(site, { recursive: true, force: true }).catch(() => {}))

const goTo = async (page: Page, name: string, query = '') => {
  await page.evaluate((address) => void (location.hash = address), `/pages/inv/${name}${query}`)
  await page.locator(`[data-route="pages/inv/${name}"]`).waitFor()
}

test('a new version waits until no job is open, and then finds the earlier count and draft', async () => {
  const { world } = shop.sandbox
  const goods = plainGoods(world).filter((sku) => sku.retailPrice < 400)
  const till = await openOwnDevice(phone)
  await signIn(till, shop.address, 'manager', { remembered: true })
  await beginSelling(till)
  for (const { barcode } of goods.slice(0, 2)) await typeCode(till, barcode)
  await till.getByText('共 2 件').waitFor()

  const office = await till.context().newPage()
  await office.goto(shop.address)
  await office.getByRole('heading', { name: '人民路店' }).waitFor()
  await goTo(office, 'stocktakingOrder/stocktakingOrderList', '?type=2')
  await tap(office, '新增')
  await tap(office, '今天')
  await office.getByRole('button', { name: /盘点范围/ }).click()
  await office.getByRole('button', { name: '实盘商品' }).click()
  await tap(office, '保存')
  await tap(office, '新建分区')
  await office.locator('.sheet input').fill('A')
  await office.locator('.sheet').getByRole('button', { name: '确定' }).click()
  const order = office.url()
  const count = async (pieces: number, total: number) => {
    await office.getByText('A', { exact: true }).last().click()
    await tap(office, '扫描')
    await office.getByRole('button', { name: /^确定/ }).waitFor()
    for (let piece = 0; piece < pieces; piece++) await typeCode(office, goods[piece % 10].barcode)
    await tap(office, `确定（${total} 件）`)
    await office.getByText(String(total), { exact: true }).first().waitFor()
  }
  await count(50, 50)
  await goTo(office, 'transferOutOfStock/transferOutOfStockList')
  await tap(office, '新增')
  await tap(office, '手工新增')
  const target = office.getByRole('button', { name: '调入仓库' })
  await target.click()
  await office.locator('[data-route="pages/inv/select/select"]').getByText('中心仓', { exact: true }).click()
  await target.getByText('中心仓').waitFor()

  await till.evaluate(() => navigator.serviceWorker.ready)
  release('next')
  const isThere = async () => !!(await (await navigator.serviceWorker.getRegistration())!.update()).waiting
  await expect.poll(() => till.evaluate(isThere), { timeout: 60_000 }).toBe(true)
  await typeCode(till, goods[2].barcode)
  await tap(till, '结算')
  await till.getByRole('button', { name: '现金' }).click()
  await till.locator('.number-pad').getByRole('button', { name: '确定' }).click()
  await tap(till, '完成收款')
  await till.locator('.last-sale').waitFor()
  expect(orders(world)).toMatchObject([{ qty: 3 }])
  expect(await versionOf(till)).toBe('first')
  await tap(till, '返回')
  await till.getByText('正在更新应用').waitFor()
  await expect.poll(() => versionOf(till), { timeout: 30_000 }).toBe('next')

  expect(await versionOf(office)).toBe('first')
  await office.reload()
  expect(await versionOf(office)).toBe('next')
  await target.getByText('中心仓').waitFor()
  await look(office, 'new-version-draft')
  await office.goto(order)
  await count(1, 51)
  await look(office, 'new-version-count')
  await till.context().close()
})
