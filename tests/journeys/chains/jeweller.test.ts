import { afterAll, expect, test } from 'vitest'
import { stock } from '../../../server/sandbox/engine/stock'
import { tillRules } from '../../../server/sandbox/rules/till'
import { promotion, promotions } from '../../../server/sandbox/till/promotions/activities'
import { beginSelling, closeBrowser, look, openDevice, signIn, tablet, tap, typeCode } from '../shop'
import { due, openChain, payCash, pieces, skuOf, takeBack } from './chain'

afterAll(closeBrowser)

test('a jeweller sells earrings by unique code, again after a return, and cheaper with a skirt', async () => {
  const { address, world } = await openChain('a jeweller')
  const [earrings, skirt] = ['足银耳钉', '百褶半身裙'].map((name) => skuOf(world, name))
  const exchange = [{ productId: earrings.productId, price: 299 }]
  promotions(world).push(promotion(611, '半身裙加价换购', { productIds: [skirt.productId], exchange }))
  const [pair, other] = stock(world).codesAt(21, earrings.skuId)
  const rules = tillRules(world)

  const page = await openDevice(tablet)
  await signIn(page, address, 'manager')
  await beginSelling(page)
  await typeCode(page, earrings.barcode1)
  await page.getByText('请扫描唯一码录入').waitFor()
  await typeCode(page, pair)
  await pieces(page, 1)
  await payCash(page)

  await takeBack(page, rules.made()[0].billCode)
  await typeCode(page, pair)
  await pieces(page, 1)
  await payCash(page)

  await typeCode(page, skirt.barcode)
  await due(page, '179.00')
  await tap(page, '换购')
  await page.getByRole('button', { name: /足银耳钉/ }).click()
  await page.getByPlaceholder('扫码录入唯一码').fill(other)
  await tap(page, '确定')
  await due(page, '478.00')
  await look(page, 'jeweller-exchange')
  await payCash(page)
  expect(rules.made().at(-1)!.detailList).toMatchObject([
    { skuId: skirt.skuId },
    { skuId: earrings.skuId, payamount: 299, sdPosOrderUniqueDto: [{ productUniqueCode: other }] },
  ])
  expect(rules.faults()).toEqual([])
})
