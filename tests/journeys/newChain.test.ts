import { afterAll, expect, test } from 'vitest'
import { members } from '../../server/sandbox/memberSystem/people'
import { orderTags } from '../../server/sandbox/till/menu'
import { orders } from '../../server/sandbox/till/orders'
import { closeBrowser, look, openDevice, phone, plainGoods, signIn, startServer, tap, typeCode } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

test('a chain that has set nothing yet sells to a member: without shifts, parameters, print settings, order tags and coupons', async () => {
  shop = await startServer({
    sandbox: {
      passwordKey: '5f'.repeat(32),
      nothing: 0,
      unset: /SdClassProject|SdPosConfig\/getInfo|BasParaConfig\/GetParas|TaxkindManagement/,
    },
  })
  const { world } = shop.sandbox
  orderTags(world).push({ taggroupName: '场合', tags: [] })
  const customer = members(world).find(({ coupons }) => !coupons.length) ?? members(world)[0]
  customer.coupons = []
  const [shirt] = plainGoods(world).filter((sku) => sku.retailPrice < 400)
  const already = orders(world).length

  const page = await openDevice(phone)
  await signIn(page, shop.address, 'manager')
  await page.getByText('POS', { exact: true }).first().click()
  await page.getByText('1 号收银台').waitFor()
  await look(page, 'new-chain-sign-in')
  await tap(page, '开始收银')
  await page.getByText('扫描商品开始收银').waitFor()
  await typeCode(page, customer.cardCode)
  await page.getByText(customer.memberName).first().waitFor()
  await typeCode(page, shirt.barcode)
  await page.getByText('共 1 件').waitFor()
  await tap(page, '结算')
  await page.getByRole('button', { name: '现金' }).click()
  await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
  await tap(page, '完成收款')
  await page.getByText('收款成功').waitFor()
  await look(page, 'new-chain-sold')
  expect(orders(world).slice(already)).toMatchObject([{ mbCardCode: customer.cardCode, qty: 1 }])
}, 90_000)
