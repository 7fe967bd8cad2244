import { afterAll, expect, test } from 'vitest'
import { tillRules } from '../../../server/sandbox/rules/till'
import { trades } from '../../../server/sandbox/till/gateway'
import { methodOf, sell } from '../../../server/sandbox/till/pastSale'
import { promotion, promotions } from '../../../server/sandbox/till/promotions/activities'
import { members } from '../../../server/sandbox/memberSystem/people'
import { closeBrowser, look, openDevice, openTill, phone, signIn, tap, typeCode } from '../shop'
import { due, hold, isRefused, leaveOne, openChain, payCash, pieces, skuOf, takeBack, whoSells } from './chain'

afterAll(closeBrowser)

test("a fashion shop offers a late member a promotion, holds a coat and refunds another shop's sale", async () => {
  const { address, world } = await openChain('a fashion chain')
  const [shirt, coat, trousers] = ['纯棉圆领上衣', '防风冲锋衣', '直筒西裤'].map((name) => skuOf(world, name))
  promotions(world).push(
    promotion(611, '上衣 9 折', { productIds: [shirt.productId], price: (price) => price * 0.9 }),
    promotion(612, '上衣会员 8 折', { productIds: [shirt.productId], price: (price) => price * 0.8, forMembers: true }),
  )
  leaveOne(world, coat.skuId)
  const rules = tillRules(world)
  const customer = members(world)[1]
  const online = sell(world, {
    shop: world.shops[1],
    at: Date.now(),
    pieces: [[trousers, 1]],
    method: methodOf('商城微信'),
    seller: { id: 1014, employeeName: '何静' },
    member: customer,
    isDelivery: true,
  })

  const page = await openDevice(phone)
  await signIn(page, address, 'manager')
  await openTill(page)
  await whoSells(page).getByRole('button', { name: /^林晓/ }).click()
  await typeCode(page, shirt.barcode)
  await due(page, '116.10')
  await page.getByText('卡号/手机号登入').click()
  await page.getByPlaceholder('请录入会员卡号或手机号').fill(customer.mobile)
  await tap(page, '确定')
  await page.getByText('1 件商品有活动可选').waitFor()
  await look(page, 'fashion-offer')
  await payCash(page)

  await typeCode(page, coat.barcode)
  await pieces(page, 1)
  await hold(page)
  await typeCode(page, coat.barcode)
  await isRefused(page, '有 1 件在挂单中')

  await takeBack(page, online.billCode)
  await look(page, 'fashion-paid-back')
  expect(trades(world)).toMatchObject([{ amount: 22900, refunds: [{ amount: 22900 }] }])
  expect(rules.made().at(-1)!.scPayList).toMatchObject([{ paymentName: '商城微信', amount: -229 }])
  expect(rules.faults()).toEqual([])
})
