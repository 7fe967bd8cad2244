import type { Page } from 'playwright-core'
import { afterAll, expect, test } from 'vitest'
import { goods } from '../../server/sandbox/world/goods'
import { closeBrowser, look, openDevice, phone, scan, signIn, startServer, tap, typeCode } from './shop'

const server = await startServer({ sandbox: { passwordKey: '5f'.repeat(32), pastSales: true } })
afterAll(async () => {
  await closeBrowser()
  server.stop()
})

const route = (page: Page, name: string) => page.goto(`${server.address}/#/pages/${name}`)
async function choose(page: Page, field: string, name: string) {
  await page.getByRole('button', { name: field }).click()
  const choices = page.locator('[data-route="pages/inv/select/select"]')
  await choices.getByText(name, { exact: true }).click()
  await choices.waitFor({ state: 'detached' })
}
/** The figures in a card, by their labels. */
const figuresOf = async (page: Page, card: string) =>
  Object.fromEntries(
    await page
      .locator(`${card} dl:visible > div`)
      .evaluateAll((all) =>
        all.map((one) => [
          one.querySelector('dt')!.textContent,
          Number(one.querySelector('dd')!.textContent!.replaceAll(',', '')),
        ]),
      ),
  )

test('a larger jacket is found in another shop, and all reports show the transfer that brought it', async () => {
  const [small, larger] = goods(server.sandbox.world).skus.filter(({ productName }) => productName === '真皮机车夹克')
  const piece = `${larger.barcode}000002`

  const clerk = await openDevice(phone)
  await signIn(clerk, server.address, 'manager')
  await clerk.getByText('查询', { exact: true }).first().click()
  await tap(clerk, '可用库存查询')
  await clerk.getByRole('tab', { name: '邻店' }).click()
  await tap(clerk, '选择仓库')
  for (const name of ['解放路店仓', '滨江店仓']) await clerk.getByText(name, { exact: true }).click()
  await clerk.getByRole('button', { name: /^确定/ }).click()
  await clerk.getByRole('switch', { name: '全部颜色尺码' }).click()
  await typeCode(clerk, small.barcode)
  const found = clerk.locator('.stock-line', { hasText: larger.specName })
  await found.nth(1).waitFor()
  expect(await found.locator('header strong').allInnerTexts()).toEqual(['解放路店仓', '滨江店仓'])
  await look(clerk, 'jacketElsewhere')

  const office = await openDevice(phone)
  await signIn(office, server.address, 'office')
  await route(office, 'inv/transferOutOfStock/transferOutOfStockList')
  await tap(office, '新增')
  await tap(office, '手工新增')
  await choose(office, '调出仓库', '解放路店仓')
  await choose(office, '调入仓库', '人民路店仓')
  await scan(office, piece)
  await tap(office, '送审')
  await tap(office, '审核')
  await tap(office, '确定')
  await office.getByRole('button', { name: '反审核', exact: true }).waitFor()
  const billCode = (await office.locator('.bill-head strong').textContent())!
  await route(clerk, 'inv/transferReceipt/transferReceiptList')
  await clerk.locator('.bill-card', { hasText: billCode }).click()
  await clerk.locator('.bill-head', { hasText: billCode }).waitFor()
  await scan(clerk, piece)
  await tap(clerk, '送审')
  await clerk.getByRole('button', { name: '审核', exact: true }).click()
  await tap(clerk, '确定')
  await clerk.getByRole('button', { name: '审核', exact: true }).waitFor({ state: 'detached' })

  await route(clerk, 'Report/changesInStoreInventory/changesInStoreInventory')
  await clerk.getByRole('tab', { name: '本月' }).click()
  await clerk.locator('.fold-body .figure-table').waitFor()
  const { 期初, POS销售, POS退货, 调拨入库, 调拨出库, 其它入库, 其它出库, 期末 } = await figuresOf(clerk, '.fold-body')
  expect([期初 + POS退货 + 调拨入库 + 其它入库 - POS销售 - 调拨出库 - 其它出库, 调拨入库 > 0]).toEqual([期末, true])
  await look(clerk, 'monthOfStock')

  await route(clerk, 'Report/invAccountsChart/invAccountsChart')
  const ledger = clerk.locator('[data-route="pages/Report/invAccountsChart/invAccountsChart"]')
  await ledger.getByPlaceholder('单号').fill(billCode)
  await ledger.getByPlaceholder('单号').press('Enter')
  await ledger.locator('.list-card', { hasText: billCode }).getByText('+1', { exact: true }).waitFor()
  await look(clerk, 'ledger')
  await route(clerk, 'inv/onlyCode/onlyCode')
  const archive = clerk.locator('[data-route="pages/inv/onlyCode/onlyCode"]')
  await archive.locator('.list-card').first().waitFor()
  await typeCode(clerk, piece)
  await archive.locator('.list-card', { hasText: piece }).getByRole('button', { name: '跟踪' }).click()
  await clerk.getByText(`单号：${billCode}`, { exact: true }).first().waitFor()
  await look(clerk, 'trace')
})

test('the office sees goods in stock for more than 90 days, and the share of each warehouse', async () => {
  const page = await openDevice(phone)
  await signIn(page, server.address, 'office')
  for (const name of ['seInventory', 'invStrucAnalysis']) {
    await route(page, `BI/${name}/${name}`)
    await tap(page, '选择仓库')
    const choices = page.locator('[data-route="pages/inv/select/select"]')
    await choices.getByText('中心仓', { exact: true }).waitFor()
    await choices.getByText('全选').click()
    await choices.getByRole('button', { name: /^确定/ }).click()
    if (name === 'seInventory') {
      await page.locator('tbody tr').nth(5).waitFor()
      const old = page.getByRole('columnheader', { name: '91以上' })
      await old.scrollIntoViewIfNeeded()
      await look(page, 'stockByAge')
    }
  }
  const shares = page.locator('.structure li')
  await shares.nth(3).waitFor()
  expect(await shares.first().innerText()).toMatch(/中心仓[\s\S]*%/)
  await look(page, 'stockByWarehouse')
})
