import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { stock } from '../../server/sandbox/engine/stock'
import { trades } from '../../server/sandbox/till/gateway'
import { members } from '../../server/sandbox/memberSystem/people'
import { invoices } from '../../server/sandbox/till/invoices'
import { orders } from '../../server/sandbox/till/orders'
import {
  beginSelling,
  closeBrowser,
  inShanghai,
  look,
  openDevice,
  phone,
  plainGoods,
  signIn,
  startServer,
  tablet,
  tap,
  typeCode,
} from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

const pieces = (page: Page, count: number) => page.locator('.cart-sum', { hasText: `共 ${count} 件` }).waitFor()
const codeOf = {
  pays: '280000000000000001',
  waits: '280000000000000002',
  isPoor: '280000000000000003',
  loses: '280000000000000004',
}

test('a slow phone payment is awaited, and one that got no answer is charged only once', async () => {
  const { world } = shop.sandbox
  const shirt = plainGoods(world).find((sku) => sku.retailPrice > 160)!
  const page = await openDevice(phone)
  await signIn(page, shop.address, 'manager')
  await beginSelling(page)

  await typeCode(page, shirt.barcode)
  await pieces(page, 1)
  await tap(page, '结算')
  await page.getByRole('button', { name: '支付宝' }).click()
  await look(page, 'pay-sheet')
  await typeCode(page, codeOf.isPoor)
  await page.getByText('顾客余额不足').waitFor()
  await page.getByLabel('支付金额').fill('100')
  // Waits as a cashier would between typing and scanning. Otherwise the amount would be taken for a part of the code.
  await page.waitForTimeout(320)
  await typeCode(page, codeOf.waits)
  await page.getByText('等待支付').waitFor()
  await look(page, 'pay-waiting')
  const buyer = await openDevice(phone)
  await buyer.goto(`${shop.address}/sandbox/phone/`)
  await look(buyer, 'pay-phone')
  await buyer.getByRole('button', { name: '付款' }).click()
  await page.locator('.taken', { hasText: '100.00' }).waitFor()
  await look(page, 'pay-taken')
  await page.getByRole('button', { name: '礼品卡' }).click()
  await typeCode(page, 'LPK1003')
  await page.getByText('一次性礼品卡').waitFor()
  await look(page, 'pay-gift-card')
  await tap(page, '确定')
  await page.getByRole('button', { name: /^礼品卡.*50/ }).waitFor()
  await tap(page, '关闭')
  await page.getByRole('button', { name: '现金' }).click()
  await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
  await tap(page, '完成收款')
  await page.locator('.last-sale').waitFor()
  expect(orders(world)[0].scPayList.map(({ payTypeId, amount }) => [payTypeId, amount])).toEqual([
    [2, 100],
    [11, 50],
    [0, shirt.retailPrice - 150],
  ])

  // The customer has paid, but the till got no answer.
  await typeCode(page, shirt.barcode)
  await pieces(page, 1)
  await tap(page, '结算')
  await page.getByRole('button', { name: '支付宝' }).click()
  await typeCode(page, codeOf.loses)
  await page.getByText('付款结果未知').waitFor()
  await look(page, 'pay-unknown')
  await tap(page, '确定')
  // The till is closed, and opened again.
  await page.reload()
  await page.getByText('结果未知').waitFor()
  await look(page, 'pay-open-trade')
  await tap(page, '查结果')
  await typeCode(page, trades(world).at(-1)!.number)
  await page.locator('.last-sale').waitFor()
  expect(trades(world).map(({ amount, refunds }) => [amount, refunds.length])).toEqual([
    [10000, 0],
    [shirt.retailPrice * 100, 0],
  ])
  expect(orders(world)).toHaveLength(2)
})

test('an accidental second tap presses no number key, and two thumbs can type at once', async () => {
  const { world } = shop.sandbox
  const before = orders(world).length
  const browser = (await openDevice(phone)).context().browser()!
  // A page of its own without `unhurried`, because this test needs the real times of its taps.
  const page = await (await browser.newContext({ serviceWorkers: 'block', ...inShanghai, ...phone })).newPage()
  await signIn(page, shop.address, 'manager')
  await beginSelling(page)
  await typeCode(page, plainGoods(world)[0].barcode)
  await pieces(page, 1)
  await tap(page, '结算')
  const placeOf = async (name: string, parent = page.locator('body')) => {
    const { x, y, width, height } = (await parent.getByRole('button', { name, exact: true }).boundingBox())!
    return { x: x + width / 2, y: y + height / 2 }
  }
  const card = await placeOf('购物卡')
  const end = await placeOf('完成收款')
  await page.touchscreen.tap(card.x, card.y)
  const pad = page.locator('.number-pad')
  await pad.getByRole('button').first().waitFor()
  await page.waitForTimeout(700)
  const sure = await placeOf('确定', pad)
  const thumbs = [await placeOf('1', pad), await placeOf('2', pad)].map((place, id) => ({ ...place, id }))
  await tap(page, '关闭')
  await page.waitForTimeout(700)

  const twice = async (x: number, y: number) => {
    for (let taps = 2; taps--; await page.waitForTimeout(150)) await page.touchscreen.tap(x, y)
  }
  await twice(card.x, card.y)
  await page.locator('.amount-typed .faint').waitFor()
  const screen = await page.context().newCDPSession(page)
  for (const [type, touchPoints] of [
    ['touchStart', thumbs.slice(0, 1)],
    ['touchStart', thumbs],
    ['touchEnd', []],
  ] as const)
    await screen.send('Input.dispatchTouchEvent', { type, touchPoints: [...touchPoints] })
  await page.locator('.amount-typed', { hasText: '¥12' }).waitFor()
  await tap(page, '退格')
  await tap(page, '退格')
  // The button 完成收款 is behind the button 确定, so a second tap could press it.
  await twice(sure.x, end.y)
  await page.waitForTimeout(1000)
  expect(orders(world)).toHaveLength(before)
})

test('a return is refunded to the wallet, or by card without a receipt, and an exchange can cost more', async () => {
  const { world } = shop.sandbox
  const plain = plainGoods(world, 6)
  const cheap = plain[0]
  const dear = plain.find((sku) => sku.retailPrice > cheap.retailPrice)!
  const page = await openDevice(phone)
  await signIn(page, shop.address, 'manager')
  await beginSelling(page)
  for (let count = 1; count <= 3; count++) {
    await typeCode(page, cheap.barcode)
    await pieces(page, count)
  }
  await tap(page, '结算')
  await page.getByRole('button', { name: '支付宝' }).click()
  await typeCode(page, codeOf.pays)
  await page.locator('.last-sale').waitFor()
  const left = stock(world).qty(21, cheap.skuId)

  const openOrder = async () => {
    await tap(page, '更多')
    await page.getByText('订单查询').click()
    await page.locator('.order-card').first().waitFor()
    await look(page, 'return-orders')
    await page.locator('.order-card').first().click()
    await page.locator('.sold-lines').waitFor()
  }
  await openOrder()
  await page.locator('.sold-tick').first().click()
  await page.getByLabel('减少').click()
  await page.getByLabel('减少').click()
  await look(page, 'return-choose')
  await tap(page, '退换货')
  await pieces(page, -1)
  await look(page, 'return-cart')
  await tap(page, '结算')
  await page.getByText('退回支付宝').waitFor()
  await look(page, 'return-pay')
  await tap(page, '完成退款')
  await page.getByRole('heading', { name: '退款成功' }).waitFor()
  await look(page, 'return-done')
  await tap(page, '确定')
  expect(trades(world).at(-1)!.refunds).toMatchObject([{ amount: Math.round(cheap.retailPrice * 100) }])
  expect(stock(world).qty(21, cheap.skuId)).toBe(left + 1)

  // Another piece of the same order is exchanged for a more expensive one: the difference is paid.
  await tap(page, '更多')
  await page.getByText('订单查询').click()
  await page.locator('.order-card').nth(1).click()
  await page.locator('.sold-tick').first().click()
  await page.getByLabel('减少').click()
  await tap(page, '退换货')
  await pieces(page, -1)
  await typeCode(page, dear.barcode)
  await pieces(page, 0)
  await tap(page, '结算')
  await page.getByText('支付宝抵付商品').waitFor()
  await look(page, 'return-exchange')
  await page.getByRole('button', { name: '现金' }).click()
  await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
  await tap(page, '完成收款')
  await page.locator('.last-sale').waitFor()
  expect(trades(world).at(-1)!.refunds).toHaveLength(1)

  // Returns goods without a receipt.
  await tap(page, '更多')
  await page.getByText('无单退换').click()
  await page.getByRole('tab', { name: '退回' }).waitFor()
  await typeCode(page, cheap.barcode)
  await pieces(page, -1)
  await tap(page, '结算')
  await page.getByRole('button', { name: '银行卡' }).click()
  await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
  await look(page, 'return-card')
  await tap(page, '完成退款')
  await page.getByRole('heading', { name: '退款成功' }).waitFor()
  await page
    .getByText(`请用银行卡退 ${cheap.retailPrice.toFixed(2)} 元。`)
    .filter({ visible: true })
    .waitFor()
  expect(stock(world).qty(21, cheap.skuId)).toBe(left + 3)
})

test('a piece of an order with a coupon is refunded to the wallet, and the kept goods are resold', async () => {
  const { world } = shop.sandbox
  const sku = plainGoods(world, 6)[0]
  const member = members(world)[0]
  const coupon = member.coupons[0]
  coupon.used = true
  const trade = {
    number: '8899',
    wallet: 'ALIPAY' as const,
    amount: 24_000,
    state: 'SUCCESS' as const,
    date: '20261201',
    refunds: [],
  }
  trades(world).push(trade)
  const detailList = [
    {
      seq: 1,
      skuId: sku.skuId,
      productId: sku.productId,
      saleTypeID: 4,
      qty: 3,
      retailPrice: 100,
      payPrice: 100,
      payamount: 300,
    },
  ]
  const scPayList = [
    {
      seq: 1,
      payTypeId: 5,
      paymentId: 909,
      paymentName: coupon.couponName,
      balanceNumber: coupon.couponCode,
      amount: 60,
    },
    { seq: 2, payTypeId: 2, paymentId: 904, paymentName: '支付宝', out_trade_no: trade.number, amount: 240 },
  ]
  const time = new Date(Date.now() - 3_600_000).toISOString()
  orders(world).push({
    id: 899_001,
    billCode: 'XS9001',
    billDate: time,
    createdTime: time,
    shopID: 11,
    stockID: 21,
    counterID: 111,
    employeeName: '李敏',
    memberName: member.memberName,
    mbCardCode: member.cardCode,
    payamount: 300,
    saleTypeId: 4,
    detailList,
    scPayList,
    couponList: [{ ...coupon }],
    extList: { tmpCheckCode: 'used-up' },
    printCount: 1,
  })
  const page = await openDevice(phone)
  await signIn(page, shop.address, 'manager')
  await beginSelling(page)
  await tap(page, '更多')
  await page.getByText('订单查询').click()
  await page.locator('.order-card', { hasText: 'XS9001' }).click()
  await page.locator('.sold-tick').click()
  await page.getByLabel('减少').click()
  await page.getByLabel('减少').click()
  await tap(page, '退换货')
  await pieces(page, -1)
  // The till reminds the cashier of goods that the customer asked for.
  await page.getByText('意向登记提醒').waitFor()
  await tap(page, '关闭')
  await look(page, 'return-coupon-cart')
  await tap(page, '结算')
  await page.getByText('退回支付宝').waitFor()
  await look(page, 'return-coupon')
  await tap(page, '完成退款')
  await page.getByRole('heading', { name: '退款成功' }).waitFor()
  expect(trade.refunds).toMatchObject([{ amount: 10_000 }])
  expect(coupon.used).toBe(true)
})

test('a company gets an invoice, a return adds a red one, and a payment without an order is refunded', async () => {
  const { world } = shop.sandbox
  const sku = plainGoods(world, 6)[0]
  const page = await openDevice(tablet)
  await signIn(page, shop.address, 'manager')
  await beginSelling(page)
  await typeCode(page, sku.barcode)
  await pieces(page, 1)
  await typeCode(page, sku.barcode)
  await pieces(page, 2)
  await tap(page, '结算')
  await tap(page, '开发票')
  await page.getByLabel('发票抬头').fill('晨光贸易有限公司')
  await page.getByLabel('税号').fill('91310000MA1K3XYZ07')
  await look(page, 'invoice-sheet')
  await tap(page, '随订单开票')
  await page.getByRole('button', { name: '现金' }).click()
  await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
  await tap(page, '完成收款')
  await page.locator('.last-sale').waitFor()
  const { billCode, payamount } = orders(world).at(-1)!
  expect(invoices(world)).toMatchObject([
    {
      posBillCode: billCode,
      purchaserName: '晨光贸易有限公司',
      taxInclusiveAmount: Number(payamount),
      billingStatus: 4,
    },
  ])

  await tap(page, '更多')
  await page.getByText('订单查询').click()
  await page.getByText(billCode).first().click()
  await page.locator('.order-invoices article').waitFor()
  await page.locator('.sold-tick').first().click()
  await page.getByLabel('减少').click()
  await tap(page, '退换货')
  await tap(page, '整单退换')
  await pieces(page, -1)
  await tap(page, '结算')
  await tap(page, '完成退款')
  await look(page, 'invoice-red')
  await tap(page, '红冲发票')
  await page.getByRole('heading', { name: '退款成功' }).waitFor()
  await tap(page, '确定')
  expect(invoices(world)).toMatchObject([
    { billingStatus: 8 },
    { billingType: 1, taxInclusiveAmount: -Number(payamount) },
  ])

  const trade = {
    number: '8898',
    wallet: 'WECHAT' as const,
    amount: 8_800,
    state: 'SUCCESS' as const,
    date: '20261201',
    refunds: [],
  }
  trades(world).push(trade)
  await tap(page, '更多')
  await page.getByText('异常退款').click()
  await typeCode(page, trade.number)
  await page.getByText('把 ¥88.00 退回顾客的微信？').waitFor()
  await tap(page, '退款')
  await page.getByText('已退回 ¥88.00').waitFor()
  expect(trade.refunds).toMatchObject([{ amount: 8_800 }])
})
