import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { billsOf } from '../../server/sandbox/engine/bills'
import { feedbacks } from '../../server/sandbox/storeTerminal/deliveries'
import { materialReq } from '../../server/sandbox/storeTerminal/requests'
import { closeBrowser, look, openDevice, phone, signIn, startServer, tap } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

async function openTerminal(account: string, entry: string) {
  const page = await openDevice(phone)
  await signIn(page, shop.address, account)
  await page.getByText('店铺终端', { exact: true }).first().click()
  await page.getByText(entry, { exact: true }).click()
  await page.locator('.list-card').first().waitFor()
  return page
}
async function ask(page: Page, name: string, qty: number) {
  await page.getByRole('textbox', { name }).fill(String(qty))
  await page.keyboard.press('Enter')
}
const seal = (page: Page, text: string) => page.locator('.inv-seal', { hasText: text }).waitFor()
const photo = {
  name: '海报.png',
  mimeType: 'image/png',
  buffer: Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
    'base64',
  ),
}

test('a poster request keeps to the limit, is returned for correction, and one poster arrives torn', async () => {
  const { world } = shop.sandbox
  const page = await openTerminal('manager', '物料申请单')
  await look(page, 'terminal-requests')
  await tap(page, '新增')
  await tap(page, '确定')
  await tap(page, '保存，去添加明细')
  await tap(page, '添加物料')
  await page.getByPlaceholder('物料名称，回车添加').fill('主题海报')
  await page.keyboard.press('Enter')
  await ask(page, '主题海报', 8)
  await page.getByRole('button', { name: /^加入申请/ }).click()
  await page.getByText('5, 超出数量 3').waitFor()
  await look(page, 'terminal-over')
  await tap(page, '知道了')
  await ask(page, '主题海报', 5)
  await page.getByRole('button', { name: /^加入申请/ }).click()
  await page.locator('.request-line').waitFor()
  await look(page, 'terminal-request')
  await tap(page, '送审')
  await seal(page, '已送审')

  const office = await openTerminal('office', '物料申请单')
  await office.locator('.list-card').first().click()
  await tap(office, '审核')
  await tap(office, '不通过')
  await office.getByText('请输入不通过的原因').waitFor()
  await office.getByRole('textbox', { name: '审核意见' }).fill('橱窗只放得下四张')
  await tap(office, '不通过')
  await seal(office, '已退审')

  await page.goBack()
  await page.getByRole('tab', { name: '已驳回' }).click()
  await page.getByText('橱窗只放得下四张').click()
  await ask(page, '主题海报', 4)
  await tap(page, '保存')
  await tap(page, '送审')
  await seal(page, '已送审')
  await office.goBack()
  await office.locator('.list-card').first().click()
  await tap(office, '审核')
  await tap(office, '通过')
  await seal(office, '已出库')
  const request = billsOf(world, materialReq).at(-1)!
  expect(request).toMatchObject({ status: 4, shopId: 11, lines: [{ skuId: 30_001, reqQty: 4 }] })

  await page.goBack()
  await page.goBack()
  await page.getByText('签收反馈单', { exact: true }).click()
  await page.locator('.list-card').first().click()
  await page.getByText(request.billCode).waitFor()
  await page.getByRole('tab', { name: '异常签收' }).click()
  await tap(page, '保存')
  await page.getByText('异常签收单据问题图片必填').first().waitFor()
  await page.getByText('添加照片').click()
  await page.locator('input[type=file]').first().setInputFiles(photo)
  await page.getByRole('button', { name: '查看照片 1' }).waitFor()
  await tap(page, '关闭')
  await page.getByRole('textbox', { name: '反馈内容' }).fill('一张海报破损')
  await tap(page, '保存')
  await tap(page, '提交')
  await page.getByText('不可更改').waitFor()
  await look(page, 'terminal-torn')
  expect(feedbacks(world).at(-1)).toMatchObject({
    sbillCode: request.billCode,
    signedStatus: 2,
    checkStatus: 3,
    feedback: '一张海报破损',
    attachList: [{ fileName: '海报.jpg' }],
  })
})

test('an application for a new shop is sent with its properties and the contract', async () => {
  const page = await openTerminal('manager', '开店申请')
  const choose = async (field: RegExp, ...steps: string[]) => {
    await page.getByRole('button', { name: field }).click()
    for (const step of steps) await page.getByText(step, { exact: true }).last().click()
  }
  await tap(page, '新增')
  await choose(/^客户/, '人民路店业主')
  await page.getByRole('textbox', { name: '店铺名称' }).fill('人民路二店')
  await page.getByRole('textbox', { name: '店铺编码' }).fill('S11B')
  await choose(/^店铺性质/, '加盟')
  await choose(/^完善资料/)
  await choose(/^门店形象/, '旗舰店')
  await tap(page, '确定')
  await page
    .locator('input[type=file]')
    .setInputFiles({ name: '合同.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF') })
  await page.getByRole('button', { name: '删除 合同.pdf' }).waitFor()
  await look(page, 'terminal-opening')
  await tap(page, '保存')
  await tap(page, '提交')
  await tap(page, '确定')
  await page.getByText('已送审').last().waitFor()
  await look(page, 'terminal-opening-sent')
})
