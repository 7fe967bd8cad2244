import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { billsOf } from '../../server/sandbox/engine/bills'
import { materialReq } from '../../server/sandbox/storeTerminal/requests'
import { closeBrowser, look, openDevice, phone, signIn, startServer, tap } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

async function openTerminal(account: string, entry: string, kind = phone) {
  const page = await openDevice(kind)
  await signIn(page, shop.address, account)
  await page.getByText('店铺终端', { exact: true }).first().click()
  await page.getByText(entry, { exact: true }).click()
  return page
}
const quantity = async (page: Page, name: string, qty: number) => {
  await page.getByRole('textbox', { name }).fill(String(qty))
  await page.keyboard.press('Enter')
}

test('a store asks for posters, within its limit, and corrects what came back', async () => {
  const { world } = shop.sandbox
  const page = await openTerminal('manager', '物料申请单')
  await page.locator('.list-card').first().waitFor()
  await look(page, 'terminal-requests')
  await tap(page, '新增')
  await look(page, 'terminal-shop')
  await tap(page, '确定')
  await page.getByText('人民路店业主').waitFor()
  await look(page, 'terminal-header')
  await tap(page, '保存，去添加明细')
  await tap(page, '添加物料')
  await page.getByPlaceholder('物料名称，回车添加').fill('主题海报')
  await page.keyboard.press('Enter')
  await quantity(page, '主题海报', 8)
  await look(page, 'terminal-search')
  await tap(page, '选画面')
  await page.getByText('新年焕新').waitFor()
  await look(page, 'terminal-screens')
  await tap(page, '关闭')
  await page.getByRole('button', { name: /^加入申请/ }).click()
  await page.getByText('超出数量').waitFor()
  expect(await page.locator('.excesses').textContent()).toContain('5, 超出数量 3')
  await look(page, 'terminal-over')
  await tap(page, '知道了')
  await quantity(page, '主题海报', 5)
  await page.getByRole('button', { name: /^加入申请/ }).click()
  await page.getByText('本店限量 5').waitFor()
  await look(page, 'terminal-request')
  await tap(page, '送审')
  await page.locator('.inv-seal', { hasText: '已送审' }).waitFor()
  expect(billsOf(world, materialReq).at(-1)).toMatchObject({ status: 1, shopId: 11, customerId: 511, lines: [{ skuId: 30_001, reqQty: 5 }] })

  const office = await openTerminal('office', '物料申请单')
  await office.locator('.list-card').first().click()
  await tap(office, '审核')
  await tap(office, '不通过')
  await office.getByText('请输入不通过的原因').waitFor()
  await office.getByRole('textbox', { name: '审核意见' }).fill('橱窗只放得下四张')
  await look(office, 'terminal-opinion')
  await tap(office, '不通过')
  await office.locator('.inv-seal', { hasText: '已退审' }).waitFor()
}, 120_000)
