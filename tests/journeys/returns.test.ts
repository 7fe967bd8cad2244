import { afterAll, afterEach, beforeEach, expect, test } from 'vitest'
import { damage } from '../../server/sandbox/bills/damage'
import { billsOf } from '../../server/sandbox/engine/bills'
import { stock } from '../../server/sandbox/engine/stock'
import { members } from '../../server/sandbox/memberSystem/people'
import { orders } from '../../server/sandbox/till/orders'
import { catalogue } from '../../server/sandbox/world/catalogue'
import {
  beginSelling,
  closeBrowser,
  look,
  openDevice,
  phone,
  scan,
  signIn,
  startServer,
  tap,
  terminal,
  typeCode,
} from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
// Each journey needs a shop in which nothing has happened yet.
beforeEach(async () => void (shop = await startServer()))
afterEach(() => shop.stop())
afterAll(closeBrowser)

test('a store returns two damaged pieces, one with a photo', async () => {
  const { world } = shop.sandbox
  const goods = catalogue(world).skus.find(
    (sku) => sku.status && !sku.uniqueMgt && !sku.lotMgt && !sku.isCombine && stock(world).qty(21, sku.skuId) > 2,
  )!

  const page = await openDevice(terminal)
  await signIn(page, shop.address, 'manager')
  await page.goto(`${shop.address}/#/pages/inv/index/index`)
  await page.locator('.menu-tiles .tile', { hasText: '残次退货申请单' }).click()
  await tap(page, '新增')
  await scan(page, goods.barcode, goods.barcode)
  await page
    .getByRole('button', { name: /^返残原因/ })
    .first()
    .click()
  await tap(page, '破损')

  await page.getByRole('button', { name: /^照片/ }).first().click()
  await page
    .getByText('相册')
    .locator('input')
    .setInputFiles({ name: 'torn.png', mimeType: 'image/png', buffer: await page.screenshot() })
  await page.getByRole('button', { name: '查看照片 1' }).waitFor()
  await look(page, 'return-photo')
  await tap(page, '查看照片 1')
  await page.locator('.zoom img').waitFor()
  await page.goBack()
  await tap(page, '关闭')
  await tap(page, '保存')
  await tap(page, '送审')
  await page.locator('.bill-head', { hasText: '已送审' }).waitFor()
  await look(page, 'return-sent')

  const bill = billsOf(world, damage).at(-1)!
  expect(bill).toMatchObject({
    status: 1,
    stockId: 21,
    lines: [
      { skuId: goods.skuId, qty: 1, reason: '破损' },
      { skuId: goods.skuId, qty: 1, reason: '' },
    ],
  })
  const [photo] = bill.lines[0].picturePaths as string[]
  expect((await page.request.get(photo)).headers()['content-type']).toBe('image/jpeg')
})

test('a gift that the customer keeps counts only once, in whichever way the shirts are returned', async () => {
  const { world } = shop.sandbox
  const [shirt, jacket] = [1001, 1013].map(
    (productId) =>
      catalogue(world).skus.find((sku) => sku.productId === productId && stock(world).qty(21, sku.skuId) > 4)!.barcode,
  )
  const coupon = members(world)[0].coupons.find(({ isGift }) => isGift)!
  const page = await openDevice(phone)
  await signIn(page, shop.address, 'manager')
  await beginSelling(page)
  const pieces = (count: number) => page.locator('.cart-sum', { hasText: `共 ${count} 件` }).waitFor()
  const made = () => {
    const { payamount, detailList } = orders(world).at(-1)!
    return [Number(payamount), ...detailList.map(({ qty, payamount: amount }) => [qty, amount])]
  }

  await typeCode(page, shirt)
  await typeCode(page, shirt)
  await pieces(2)
  await page.getByText('卡号/手机号登入').click()
  await page.getByPlaceholder('请录入会员卡号或手机号').fill('13900000001')
  await tap(page, '确定')
  await page.getByText('不再提醒').waitFor()
  await tap(page, '关闭')
  await page.getByRole('button', { name: '优惠', exact: true }).click()
  await page.getByText(coupon.couponName, { exact: true }).click()
  await tap(page, '确定')
  await page.getByRole('tab', { name: '密码验证' }).click()
  await page.getByPlaceholder('请会员输入密码').fill('123456')
  await page.locator('.sheet').getByRole('button', { name: '确定' }).click()
  await page.getByText('还可选 1 件赠品').click()
  await page.getByText('羊绒护理液').click()
  await pieces(3)
  const pay = async () => {
    await page.getByRole('button', { name: '现金' }).last().click()
    await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
    await tap(page, '完成收款')
    await page.locator('.last-sale').waitFor()
  }
  await tap(page, '结算')
  await pay()
  expect(made()).toEqual([227, [2, 227], [1, 0]])
  const { billCode } = orders(world).at(-1)!

  /** Returns one piece of the order's first line. */
  const takeBack = async () => {
    await tap(page, '更多')
    await page.getByText('订单查询').click()
    await page.locator('.order-card').first().waitFor()
    await page.getByRole('searchbox').fill(billCode)
    await page.getByRole('searchbox').press('Enter')
    await page.locator('.order-card', { hasText: billCode }).click()
    await page.locator('.sold-tick').first().click()
    const fewer = page.getByLabel('减少').first()
    while ((await fewer.isVisible()) && (await fewer.isEnabled())) await fewer.click()
    await tap(page, '退换货')
    await page.getByText('不再提醒').waitFor()
    await tap(page, '关闭')
    await pieces(-1)
    expect(await page.getByText(/还可选/).count()).toBe(0)
  }
  await takeBack()
  await tap(page, '结算')
  await tap(page, '完成退款')
  await page.getByRole('heading', { name: '退款成功' }).waitFor()
  expect(made()).toEqual([-113.5, [-1, -113.5]])
  await tap(page, '确定')

  await takeBack()
  await typeCode(page, jacket)
  await pieces(0)
  expect(await page.getByText(/还可选/).count()).toBe(0)
  // A cashier who checks out before the promotion for such an expensive jacket is shown is told about it first.
  await page.getByRole('button', { name: /整单.*可选/ }).waitFor()
  await look(page, 'return-exchange')
  // The retail total of an exchange is the difference of two prices.
  expect(await page.locator('.cart-sum s').count()).toBe(0)
  await tap(page, '结算')
  await pay()
  expect(made()).toEqual([501.6, [-1, -113.5], [1, 615.1]])
  expect(coupon.used).toBe(true)
})
