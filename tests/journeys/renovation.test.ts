import type { Page } from 'playwright-core'
import { afterAll, beforeAll, test } from 'vitest'
import { goods } from '../../server/sandbox/world/goods'
import { closeBrowser, look, openDevice, phone, signIn, startServer, tap, typeCode } from './shop'

let chain: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (chain = await startServer()))
afterAll(async () => {
  chain.stop()
  await closeBrowser()
})

const png = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPj/HwADBwIAMCbHYQAAAABJRU5ErkJggg==',
  'base64',
)
const pick = (page: Page, name: string) =>
  page.getByText(name, { exact: true }).filter({ visible: true }).last().click()
const top = (page: Page, route: string) => page.locator(`[data-route$="${route}"]`)

async function openFunction(page: Page, name: string) {
  await page.getByRole('tab', { name: '连锁' }).click()
  await page.getByRole('button', { name, exact: true }).click()
}
async function addPhoto(page: Page, card: string) {
  await page.getByRole('button', { name: card }).last().click()
  await page
    .locator('input[type=file]')
    .first()
    .setInputFiles({ name: `${card}.png`, mimeType: 'image/png', buffer: png })
  await page.getByRole('button', { name: '查看照片 1' }).waitFor()
  await page.getByRole('button', { name: '关闭' }).last().click()
}
/** Taps the row with this label, and chooses a record on the page or sheet that opens. */
async function choose(page: Page, label: string, ...names: string[]) {
  await page.locator('button.cell', { hasText: label }).last().click()
  for (const name of names) await pick(page, name)
}
/** Head office approves the document in its list. */
async function pass(page: Page, shop: string) {
  await page.getByText(shop, { exact: true }).last().click()
  await tap(page, '审核')
  await tap(page, '通过')
}

test("a store's renovation has an application, a plan and an acceptance, each made from the last", async () => {
  const store = await openDevice(phone)
  await signIn(store, chain.address, 'manager')
  await openFunction(store, '装修申请')
  await store.getByRole('button', { name: '新增' }).click()
  await look(store, 'renovation-ways')
  await tap(store, '翻新')
  await top(store, 'addApply').waitFor()
  await tap(store, '保存')
  await store.getByText('请上传装修前店铺照片').first().waitFor()
  await choose(store, '装修原因', '品牌升级')
  await choose(store, '装修位置', '整店', '收银区', '确定（2）')
  await choose(store, '行政地区', '浙江省', '杭州市', '上城区')
  await store.getByLabel('店铺地址').fill('人民路 8 号')
  await store.getByLabel('店铺面积').fill('120')
  await look(store, 'renovation-new')
  await addPhoto(store, '装修前店铺照片')
  await look(store, 'renovation-photo')
  await tap(store, '保存')
  await store.getByText('保存成功').waitFor()
  await look(store, 'renovation-saved')
  await tap(store, '送审')
  await top(store, 'addApply').waitFor({ state: 'detached' })
  await store.getByText('已送审').last().waitFor()

  const office = await openDevice(phone)
  await signIn(office, chain.address, 'office')
  await openFunction(office, '装修申请')
  await pass(office, '人民路店')
  await office.getByText('已生效').last().waitFor()
  await look(office, 'renovation-list')
  await office.goBack()

  await office.getByRole('button', { name: '装修方案', exact: true }).click()
  await office.getByRole('button', { name: '新增' }).click()
  await office.getByText('人民路店', { exact: true }).last().click()
  await addPhoto(office, '店铺平面布局图')
  await addPhoto(office, '店铺施工图')
  await look(office, 'renovation-plan')
  await tap(office, '保存')
  await office.getByText('保存成功').waitFor()
  await tap(office, '送审')
  await top(office, 'addPlan').waitFor({ state: 'detached' })
  await office.goBack()
  await pass(office, '人民路店')
  await office.getByText('已生效').last().waitFor()
  await office.goBack()

  await office.getByRole('button', { name: '装修验收', exact: true }).click()
  await office.getByRole('button', { name: '新增' }).click()
  await office.getByText('人民路店', { exact: true }).last().click()
  await tap(office, '保存')
  await office.getByText('保存成功').waitFor()
  await tap(office, '送审')
  await office.getByText('请上传外面立招牌图片').first().waitFor()
  await look(office, 'renovation-refused')
  await addPhoto(office, '外面立招牌')
  await addPhoto(office, '店内收银台背景墙')
  for (const date of ['开始装修日期', '货柜货架安装日期'])
    await office.locator('.cell', { hasText: date }).getByRole('button', { name: '今天' }).click()
  await tap(office, '送审')
  await top(office, 'addAcceptance').waitFor({ state: 'detached' })
  await office.goBack()
  await pass(office, '人民路店')
  await office.getByText('暂无数据').last().waitFor()
  await office.getByRole('tab', { name: '已生成' }).click()
  await office.getByText('人民路店', { exact: true }).last().click()
  await look(office, 'renovation-done')
  await tap(office, '更多')
  await tap(office, '联查装修方案单')
  await top(office, 'reviewPlan').waitFor()
  await tap(office, '更多')
  await tap(office, '联查装修申请单')
  await top(office, 'reviewApply').waitFor()
  await look(office, 'renovation-linked')
  await top(office, 'reviewApply').getByText('已生成').waitFor()
})

test('an application for scanned goods says why some are refused, and sends others for review', async () => {
  const store = await openDevice(phone)
  await signIn(store, chain.address, 'manager')
  await openFunction(store, '组织商品管理')
  await store.getByRole('button', { name: '新增' }).click()
  await tap(store, '扫码申请')
  await store.getByText('扫描要申请的商品').waitFor()
  const { skus } = goods(chain.sandbox.world)
  const [sold, ended] = [skus[0], skus.find(({ status }) => !status)!]
  await typeCode(store, sold.barcode)
  await typeCode(store, ended.barcode)
  await store.getByText(ended.productName).last().waitFor()
  await look(store, 'goods-scanned')
  await tap(store, '保存')
  await store.getByText(`${ended.productName} 已停用，不能申请`).waitFor()
  await look(store, 'goods-refused')
  await tap(store, '确定')
  await tap(store, '送审')
  await store.getByText('送审成功').waitFor()
  await top(store, 'ouGoods/scan').waitFor({ state: 'detached' })
  await store.getByRole('tab', { name: '处理中' }).click()
  await store.getByText(sold.productName).last().click()
  await store.getByRole('button', { name: '反送审' }).waitFor()
  await look(store, 'goods-sent')
})
