import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { closeBrowser, look, openDevice, phone, signIn, startServer, tap } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

async function openFinance(account: string, entry: string, arrive?: (page: Page) => Promise<void>) {
  const page = await openDevice(phone)
  await signIn(page, shop.address, account)
  await arrive?.(page)
  await page.getByText('财务', { exact: true }).first().click()
  await page.getByRole('button', { name: entry, exact: true }).click()
  return page
}
const photo = {
  name: '电费单.png',
  mimeType: 'image/png',
  buffer: Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
    'base64',
  ),
}

test('a shop enters rent and power with a photo, and the month includes them after the audit', async () => {
  const page = await openFinance('manager', '店铺费用')
  await tap(page, '添加费用项')
  await page.getByRole('textbox', { name: '仓库租金' }).fill('3200.5')
  await page.getByRole('textbox', { name: '电费' }).fill('812.25')
  await page.locator('input[type=file]').setInputFiles(photo)
  await page.getByRole('button', { name: '删除 电费单.png' }).waitFor()
  await look(page, 'finance-expenses')
  await tap(page, '保存')
  await tap(page, '送审')
  await page.getByText('已送审').first().waitFor()

  const office = await openFinance('office', '店铺费用')
  await tap(office, '选择店铺')
  await office.getByRole('button', { name: /^店铺/ }).click()
  await office.getByText('人民路店', { exact: true }).first().click()
  await tap(office, '确定')
  await tap(office, '审核')
  await office.getByText('已生效').first().waitFor()

  await page.goBack()
  await page.getByRole('button', { name: '月度费用结算', exact: true }).click()
  await page.getByText('¥4,012.75').waitFor()
  await look(page, 'finance-settlement')
})

test('a monthly sales target of 1,000 is spread over the days, with weekends counting double', async () => {
  const page = await openFinance('manager', '月度业绩目标')
  await tap(page, '新增目标')
  await page.getByRole('textbox', { name: '销售目标', exact: true }).fill('1000')
  await page.getByRole('button', { name: '按天拆分' }).first().click()
  await page.getByText('按权重设置日目标').click()
  await tap(page, '按星期录入')
  await tap(page, '周末翻倍')
  await page.locator('.sheet').getByRole('button', { name: '确定' }).click()
  const days = await page.locator('.target-week output').allTextContents()
  expect(days.reduce((sum, day) => sum + Math.round(Number(day) * 100), 0)).toBe(100_000)
  await look(page, 'finance-target')
  await tap(page, '保存')
  await page.getByText('保存成功').waitFor()
})

test('a customer confirms two of three deliveries', async () => {
  const page = await openFinance('customer', '收货确认', async (device) => {
    await device.getByText('晨光服饰商行').last().click()
    await tap(device, '确定')
  })
  await page.getByText('杭州分公司').click()
  await tap(page, '批量确认')
  await page.locator('.receipt-row').nth(0).click()
  await page.locator('.receipt-row').nth(2).click()
  await look(page, 'finance-receipts')
  await tap(page, '去确认（2）')
  await tap(page, '确认')
  await tap(page, '确定')
  await page.getByText('1 张单据').waitFor()
  expect(await page.locator('.receipt-row').count()).toBe(1)
})

test('a partner tops up the deposit, and gets a payout of the mall’s profit', async () => {
  const page = await openFinance('partner', '预存款余额')
  await tap(page, '充值')
  await page.getByRole('radio').nth(1).click()
  await tap(page, '支付 ¥1,000.00')
  await page.frameLocator('iframe').getByRole('button', { name: '立即支付' }).click()
  await page.frameLocator('iframe').getByText('可以返回了').waitFor()
  await tap(page, '返回')
  await page.getByText('已充值金额').waitFor()
  await look(page, 'finance-paid')
  await tap(page, '确定并返回')
  await page.getByText('+¥1,020.00').first().waitFor()
  await look(page, 'finance-deposit')

  await tap(page, '返回')
  await page.getByRole('button', { name: '商城分润', exact: true }).click()
  await page.getByRole('button', { name: /^签约状态/ }).click()
  await page.frameLocator('iframe').getByRole('button', { name: '同意并签约' }).click()
  await page.frameLocator('iframe').getByText('可以返回了').waitFor()
  await tap(page, '返回')
  await page.getByText('已签约').waitFor()
  await tap(page, '全部提现')
  await tap(page, '提现')
  await page.getByRole('alertdialog').getByRole('button', { name: '提现' }).click()
  await page.getByText('提现成功').first().waitFor()
  await look(page, 'finance-mall')
})
