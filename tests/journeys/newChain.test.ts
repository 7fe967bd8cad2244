import { afterEach, afterAll, expect, test } from 'vitest'
import { parameters } from '../../server/sandbox/engine/parameters'
import { tillRules } from '../../server/sandbox/rules/till'
import { members } from '../../server/sandbox/memberSystem/people'
import { orderTags } from '../../server/sandbox/till/foodMenu'
import { acceptedPayTypes } from '../../server/sandbox/till/tills'
import { closeBrowser, look, openDevice, phone, plainGoods, signIn, startServer, tap, typeCode } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
afterEach(() => void shop.stop())
afterAll(closeBrowser)

test.each<{ chain: string; unset?: RegExp; differences?: string; hasMembers?: boolean }>([
  {
    chain:
      'without shifts, print settings and tax kinds, and with a group of order tags that has none, sells to a member without coupons',
    unset: /SdClassProject|SdPosConfig\/getInfo|TaxkindManagement/,
  },
  { chain: 'that has set none of its parameters sells', unset: /BasParaConfig\/GetParas/, hasMembers: false },
  ...[
    'SC0002=1, SD0040=1, SD0058=3',
    'SD0012=1, SD0027=0, SD0033=4, SD0087=0, SD0195=1, SD0206=1',
    'SD0011=0, SD0045=0, SD0182=1, a small chain, no cash',
  ].map((differences) => ({ chain: `with ${differences} sells`, differences })),
])('a new chain $chain', async ({ unset, differences, hasMembers = true }) => {
  shop = await startServer({ sandbox: { passwordKey: '5f'.repeat(32), nothing: 0, unset, chain: differences } })
  const { world } = shop.sandbox
  const knowsMembers = hasMembers && parameters(world).SD0012 !== '1'
  orderTags(world).push({ taggroupName: '场合', tags: [] })
  const customer = members(world)[2]
  customer.coupons = []
  const [shirt] = plainGoods(world).filter((sku) => sku.retailPrice < 400)
  const rules = tillRules(world)

  const page = await openDevice(phone)
  await signIn(page, shop.address, 'manager')
  await page.getByText('POS', { exact: true }).first().click()
  await page.getByText('1 号收银台').waitFor()
  await tap(page, '开始收银')
  await page.getByText('扫描商品开始收银').waitFor()
  // Some chains ask each customer for the member card first.
  if (knowsMembers && parameters(world).SD0182 === '1') await tap(page, '关闭')
  await typeCode(page, shirt.barcode)
  await page.getByText('共 1 件').waitFor()
  if (knowsMembers) {
    await page.getByText('卡号/手机号登入').click()
    await page.getByPlaceholder('请录入会员卡号或手机号').fill(customer.mobile)
    await tap(page, '确定')
    await page.getByText(customer.memberName).first().waitFor()
  }
  await tap(page, '结算')
  await page.getByRole('button', { name: acceptedPayTypes(world).has(0) ? '现金' : '银行卡' }).click()
  await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
  await tap(page, '完成收款')
  await page.getByText('收款成功').waitFor()
  await look(page, `new-chain ${differences?.slice(0, 6) ?? (hasMembers ? 'member' : 'parameters')}`)
  expect(rules.faults()).toEqual([])
  expect(rules.made()).toMatchObject([{ qty: 1, mbCardCode: knowsMembers ? customer.cardCode : '' }])
})
