import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { activityCodes } from '../../server/sandbox/memberSystem/activityCodes'
import { members } from '../../server/sandbox/memberSystem/people'
import { beginSelling, closeBrowser, look, openDevice, phone, signIn, startServer, tap, typeCode } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer({ sandbox: { passwordKey: '5f'.repeat(32), pastSales: true } })))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

const refusal = async (page: Page, words: string) => {
  await page.getByText(words).last().waitFor()
  await tap(page, '我知道了')
}
async function writeOff(page: Page, code: string) {
  await typeCode(page, code)
  await tap(page, '确认核销')
  await tap(page, '确认')
  await page.locator('.write-off-stamp').getByText('核销成功').waitFor()
}
async function openGuide(page: Page, name: string) {
  await page.getByText('导购', { exact: true }).first().click()
  await page.getByText('近7天会员生日').waitFor()
  await page.locator('.bottom-tabs').getByText('我的', { exact: true }).last().click()
  await page.locator('.function-tiles').getByText(name, { exact: true }).click()
}

test('a customer’s code and coupon are written off once, wherever the customer tries again', async () => {
  const { world } = shop.sandbox
  const registration = activityCodes(world).find(({ luckCode }) => luckCode === 'BM1001')!
  const coupon = members(world)[0].coupons.find(({ couponCode }) => couponCode === 'YHQ1001')!
  registration.usage = undefined
  coupon.used = false
  const page = await openDevice(phone)
  await signIn(page, shop.address, 'manager')

  // At the counter, with the launcher's function for the activity.
  await page.getByText('活动报名', { exact: true }).click()
  await page.getByText('线下扫码核销').waitFor()
  await writeOff(page, 'BM1001')
  expect(registration.usage).toMatchObject({ shopId: 11, employeeId: 1002 })
  await look(page, 'write-off-code')
  await typeCode(page, 'BM1001')
  await refusal(page, '核销码 BM1001 已核销')
  expect(await page.getByRole('button', { name: '确认核销' }).count()).toBe(0)
  await page.goBack()
  await page.goBack()

  // The till accepts both kinds, and knows which codes were used elsewhere.
  await beginSelling(page)
  await tap(page, '更多')
  await page.getByText('扫码核销', { exact: true }).click()
  await page.getByText('线下扫码核销').waitFor()
  await typeCode(page, 'BM1001')
  await refusal(page, '核销码 BM1001 已核销')
  await writeOff(page, 'YHQ1001')
  await look(page, 'write-off-coupon')
  expect(coupon.used).toBe(true)
  await typeCode(page, 'YHQ1001')
  await refusal(page, '优惠券 YHQ1001 已核销')

  // A colleague who works in three shops signs in at another shop.
  const colleague = await openDevice(phone)
  await signIn(colleague, shop.address, 'area')
  await colleague.locator('.sheet').getByText('解放路店').click()
  await openGuide(colleague, '优惠券核销')
  await colleague.getByText('核销门店').waitFor()
  await look(colleague, 'write-off-guide')
  await typeCode(colleague, 'YHQ1001')
  await refusal(colleague, '优惠券 YHQ1001 已核销')
})

test('a guide looks up a refund, sees their commission and requests a payout', async () => {
  const page = await openDevice(phone)
  await signIn(page, shop.address, 'manager')
  await openGuide(page, '我的订单')
  await page.getByRole('tab', { name: '退款' }).click()
  await page.locator('.guide-row').first().click()
  await page.getByText('退款原因').waitFor()
  await page.goBack()
  await page.goBack()

  await page.locator('.function-tiles').getByText('我的佣金', { exact: true }).click()
  await page.getByRole('tab', { name: '本月' }).click()
  await page.getByText('门店销售提成').waitFor()
  await look(page, 'commission')
  await tap(page, '提现')
  const available = async () =>
    Number((await page.locator('.guide-answer .money').last().innerText()).replace(/[^\d.]/g, ''))
  const before = await available()
  await page.getByPlaceholder('请输入提现金额').fill((before + 0.01).toFixed(2))
  await page.getByText('超过可提现金额').waitFor()
  await page.getByPlaceholder('请输入提现金额').fill('20.5')
  await tap(page, '提现')
  await page.getByRole('button', { name: '提现', exact: true }).last().click()
  await page.getByText('提现申请已提交，等待人工审核').waitFor()
  await tap(page, '提现记录')
  await page.locator('.list-card').first().getByText('提现中').waitFor()
  await look(page, 'withdrawals')
  await page.goBack()
  await tap(page, '提现')
  await page.getByPlaceholder('请输入提现金额').waitFor()
  expect(await available()).toBeCloseTo(before - 20.5, 5)
})
