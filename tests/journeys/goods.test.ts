import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startPrintService } from '../../server/sandbox/printService'
import type { Sheet } from '../../server/sandbox/printers/roll'
import { catalogue } from '../../server/sandbox/world/catalogue'
import {
  beginSelling,
  closeBrowser,
  look,
  openDevice,
  phone,
  scan,
  signIn,
  startServer,
  tablet,
  tap,
  typeCode,
} from './shop'

let office: Awaited<ReturnType<typeof startServer>>
let printer: ReturnType<typeof startPrintService>
beforeAll(async () => {
  printer = startPrintService(0)
  await once(printer, 'listening')
  process.env.PRINT_PORT = String((printer.address() as AddressInfo).port)
  office = await startServer()
})
afterAll(async () => {
  office.stop()
  printer.close()
  await closeBrowser()
})

const field = (page: Page, label: string) => page.getByLabel(label, { exact: true }).filter({ visible: true })
const text = (page: Page, name: string) => page.getByText(name, { exact: true }).filter({ visible: true }).last()
const row = (page: Page, label: string) =>
  page.locator('button.cell', { hasText: label }).filter({ visible: true }).first()
/** Taps the row with this label, and chooses a record on the page that opens. */
async function choose(page: Page, label: string, ...names: string[]) {
  await row(page, label).click()
  for (const name of names) await text(page, name).click()
}
/** The printed labels, newest first. */
async function labels() {
  const printers = (await (await fetch(`http://localhost:${process.env.PRINT_PORT}/printers`)).json()) as {
    id: string
    sheets: Sheet[]
  }[]
  return printers.find(({ id }) => id === '192.168.1.71')!.sheets.map((sheet) => sheet.text)
}

test('a new jacket is created in its colours and sizes, labelled, received and sold at its price', async () => {
  const [black, other] = ['7700000000011', '7700000000028']
  const page = await openDevice(phone)
  await signIn(page, office.address, 'office')
  await page.getByText('资料', { exact: true }).first().click()
  await tap(page, '商品')
  await tap(page, '新增')
  await row(page, '类目').click()
  await page.getByPlaceholder('搜索名称').fill('外套')
  await page.keyboard.press('Enter')
  await text(page, '外套').click()
  await field(page, '名称').fill('工装夹克')
  await field(page, '编码').fill('JK 2026')
  await choose(page, '单位', '件')
  await choose(page, '颜色', '黑', '白', '雾蓝', '确 认（3）')
  await choose(page, '尺码', 'M', 'L', 'XL', '确 认（3）')
  await field(page, '零售价').fill('399')
  await look(page, 'new-goods')

  await page.getByText('3 个 SKU · 0 个有条码').first().click()
  await field(page, '条码').first().fill(black)
  // Enter, as at the end of a scanned code, moves on to the next size.
  await page.keyboard.press('Enter')
  await page.keyboard.type(other)
  await page.getByRole('dialog').getByLabel('零售价').nth(1).fill('429.5')
  await tap(page, '完成')
  await field(page, '编码').fill('JK2027')
  await page.getByText('¥399.00 – 429.50').waitFor()
  await page.getByText('3 个 SKU · 2 个有条码').click()
  expect(await field(page, '条码').first().inputValue()).toBe(black)
  await look(page, 'new-skus')
  await tap(page, '完成')

  await row(page, '图片').click()
  await page
    .locator('input[type=file]')
    .first()
    .setInputFiles({ name: 'jacket.png', mimeType: 'image/png', buffer: await page.screenshot() })
  await text(page, '主图').waitFor()
  await look(page, 'new-goods-pictures')
  await text(page, '确 认').click()
  await text(page, '1 张').waitFor()
  await tap(page, '保存')
  await page.getByText('保存成功').waitFor()
  await text(page, '启用').click()
  await tap(page, '保存')
  await expect
    .poll(() => catalogue(office.sandbox.world).withCode(other))
    .toMatchObject({ skuCode: 'JK2027C02L', status: 1, retailPrice: 429.5 })

  await tap(page, '标签')
  await tap(page, '设置')
  await text(page, '商米网络打印机').click()
  await field(page, '条码打印机IP').fill('192.168.1.71')
  await tap(page, '保存')
  await page.getByText('打印设置保存成功').waitFor()
  await page.getByRole('checkbox', { name: '工装夹克' }).nth(1).check()
  await look(page, 'labels')
  await tap(page, '打条码 1 张')
  await page.getByText('打印完成').waitFor()
  expect(await labels()).toEqual([expect.stringContaining(other)])

  const tabletPage = await openDevice(tablet)
  await signIn(tabletPage, office.address, 'office')
  await tabletPage.getByText('资料', { exact: true }).first().click()
  await tap(tabletPage, '商品')
  await tabletPage.getByPlaceholder('名称/编码').first().fill('JK2027')
  await tabletPage.keyboard.press('Enter')
  await tabletPage.getByText('更多资料').waitFor()
  await look(tabletPage, 'goods-tablet')

  const shop = await openDevice(phone)
  await signIn(shop, office.address, 'manager')
  await shop.goto(`${office.address}/#/pages/inv/otherWarehousingReceipts/otherWarehousingReceiptsList`)
  await shop.locator('[data-route="pages/inv/otherWarehousingReceipts/otherWarehousingReceiptsList"]').waitFor()
  await tap(shop, '新增')
  await tap(shop, '手工新增')
  await scan(shop, other)
  for (const action of ['送审', '审核', '确定']) await tap(shop, action)
  await shop.locator('.bill-head', { hasText: '已生效' }).waitFor()
  await look(shop, 'jacket-received')

  await shop.goto(`${office.address}/#/pages/home/home`)
  await beginSelling(shop)
  await typeCode(shop, other)
  await shop.getByText('工装夹克').first().waitFor()
  await shop.getByText('429.50').first().waitFor()
  await look(shop, 'jacket-sold')
})
