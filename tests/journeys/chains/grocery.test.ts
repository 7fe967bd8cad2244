import { afterAll, expect, test } from 'vitest'
import { tillRules } from '../../../server/sandbox/rules/till'
import { beginSelling, closeBrowser, draw, look, openDevice, setClock, signIn, tablet, tap, typeCode } from '../shop'
import { hold, isRefused, leaveOne, more, openChain, payCash, pieces, skuOf } from './chain'

// Set to the morning, so that the tills begin with the early shift.
setClock(`${new Date().toISOString().slice(0, 10)}T02:00:00Z`)

afterAll(closeBrowser)

test('a grocery refuses sold-out goods, tills sell one batch after another, and one hands over for both', async () => {
  const { address, world } = await openChain('a grocery')
  const [cream, spray] = ['护手霜礼盒', '防水喷雾'].map((name) => skuOf(world, name))
  const [first, next] = ['20260315', '20260901']
  leaveOne(world, spray.skuId, first)
  const rules = tillRules(world)
  const [one, two] = [await openDevice(tablet), await openDevice(tablet)]
  for (const page of [one, two]) {
    await signIn(page, address, 'manager')
    await beginSelling(page)
  }

  await more(one, '沽清')
  await one.getByPlaceholder('请输入商品名称、商品编码').fill(cream.productName)
  await one.keyboard.press('Enter')
  await one.locator('.sold-out-chooser .goods-tile', { hasText: cream.productName }).click()
  await one.getByLabel('沽清库存').last().fill('0')
  await tap(one, '保存')
  await one.locator('.sold-out-line', { hasText: cream.productName }).getByText('已售完').waitFor()
  await tap(one, '返回')
  await typeCode(one, cream.barcode)
  await isRefused(one, '今天已沽清')

  await typeCode(one, spray.barcode)
  await pieces(one, 1)
  await hold(one)
  await typeCode(two, spray.barcode)
  await pieces(two, 1)
  await payCash(two)
  await one.locator('.hover-menu').click()
  await one.locator('.held-order', { hasText: '69.00' }).click()
  await pieces(one, 1)
  await payCash(one)
  expect(rules.made().map(({ detailList }) => detailList.map(({ batchNo }) => batchNo))).toEqual([[first], [next]])

  await more(two, '交班')
  await tap(two, '签名交班')
  await draw(two)
  await tap(two, '完成交班')
  await two.locator('.handover-signature img').waitFor()
  await more(one, '交班')
  await one.getByText('本班次已交班').first().waitFor()
  await tap(one, '返回')
  await typeCode(one, spray.barcode)
  await one.getByText('本班次已交班，谁接班？').waitFor()
  await look(one, 'grocery-next-shift')
  expect(rules.faults()).toEqual([])
})
