import type { BrowserContextOptions, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { stock } from '../../server/sandbox/engine/stock'
import { members } from '../../server/sandbox/memberSystem/people'
import { recharge, recharges } from '../../server/sandbox/memberSystem/recharges'
import { handovers } from '../../server/sandbox/till/handovers'
import { orders } from '../../server/sandbox/till/orders'
import { paymentOrders } from '../../server/sandbox/till/paymentOrders'
import { parameters } from '../../server/sandbox/engine/parameters'
import { paymentMethods } from '../../server/sandbox/till/tills'
import {
  beginSelling,
  closeBrowser,
  draw,
  look,
  openDevice,
  phone,
  plainGoods,
  setClock,
  signIn,
  startServer,
  tablet,
  tap,
  typeCode,
} from './shop'

// Set to the evening, because a payment order after midnight is about the previous day, on which nothing was sold here.
setClock(`${new Date().toISOString().slice(0, 10)}T13:00:00Z`)

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

const shopStock = 21
const money = (amount: number) => amount.toLocaleString('en', { minimumFractionDigits: 2 })

async function openTill(kind: BrowserContextOptions) {
  const page = await openDevice(kind)
  await signIn(page, shop.address, 'manager')
  await beginSelling(page)
  return page
}

/** Sells a piece. The customer pays with this note, and gets change. */
async function sell(page: Page, code: string, note: number) {
  await typeCode(page, code)
  await page.getByText('共 1 件').first().waitFor()
  await tap(page, '结算')
  await page.getByRole('button', { name: '现金' }).click()
  for (const digit of String(note)) await page.locator('.van-key', { hasText: new RegExp(`^${digit}$`) }).click()
  await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
  await tap(page, '完成收款')
  await page.locator('.last-sale').waitFor()
}

test.each([
  ['phone', phone, '0'],
  ['tablet', tablet, '0'],
  ['phone whose tills see no members', phone, '1'],
])(
  'a shift is handed over on a %s, and its payment order shows that the drawer is one short',
  async (name, kind, SD0012) => {
    const { world } = shop.sandbox
    Object.assign(parameters(world), { SD0012 })
    handovers(world).length = paymentOrders(world).length = recharges(world).length = 0
    const [shirt, scarf] = plainGoods(world).filter((sku) => sku.retailPrice < 400)
    const page = await openTill(kind)
    await sell(page, shirt.barcode, 900)
    await sell(page, scarf.barcode, 500)

    // The shift's takings, calculated only from its orders.
    const { posShiftId, shopID, billDate, cashierID, counterID } = orders(world).at(-1)!
    const day = (moment: string) => new Date(Date.parse(moment) + 8 * 3_600_000).toISOString().slice(0, 10)
    const sales = orders(world).filter(
      (order) => order.shopID === shopID && order.posShiftId === posShiftId && day(order.billDate) === day(billDate),
    )
    const taken = Number(sales.reduce((sum, { payamount }) => sum + Number(payamount), 0).toFixed(2))
    // A member has topped up their account by 100.
    const wechat = paymentMethods.find(({ paymentName }) => paymentName === '微信')!
    recharge(world, {
      memberId: members(world)[0].id,
      rechargeAmount: 100,
      rechargeTypes: [{ paymentId: wechat.id, payAmount: 100 }],
      channelId: shopID,
      posShiftId,
      counterId: counterID,
      cashierId: cashierID,
    })

    await tap(page, '更多')
    await tap(page, '交班')
    await page.locator('.handover-sum', { hasText: money(taken + 100) }).waitFor()
    await page.locator('.handover-goods').first().click()
    await look(page, `handover-new-${name}`)
    await tap(page, '签名交班')
    await draw(page)
    await look(page, `handover-sign-${name}`)
    await tap(page, '完成交班')
    await page.locator('.handover-signature img').waitFor()
    await page.locator('.handover-goods').last().waitFor()
    await look(page, `handover-stored-${name}`)
    const [handover] = handovers(world)
    expect(
      handover.sdPosShiftHandoverPaymentDtlDtos.reduce(
        (sum: number, { amount }: { amount: number }) => sum + amount,
        0,
      ),
    ).toBeCloseTo(taken + 100, 2)
    expect(handover.sdPosShiftHandoverStockDtos.find(({ skuId }) => skuId === shirt.skuId)?.bookInventoryQty).toBe(
      stock(world).qty(shopStock, shirt.skuId),
    )
    await tap(page, '返回')
    await page.getByRole('button', { name: '查看交班单' }).waitFor()
    await tap(page, '返回')

    // Handing it over a second time shows a message.
    await tap(page, '更多')
    await tap(page, '交班')
    await page.getByText(`本班次已交班：${handover.billCode}`).waitFor()
    await tap(page, '返回')

    await tap(page, '更多')
    await tap(page, '交班记录')
    await page.locator('.list-card', { hasText: handover.billCode }).click()
    await page.locator('.handover-signature img').waitFor()
    await look(page, `handovers-${name}`)
    await page.getByRole('button', { name: '返回' }).first().click()
    if (name !== 'tablet') await tap(page, '返回')

    await tap(page, '更多')
    await tap(page, '班次缴款单')
    await tap(page, '新建缴款单')
    await tap(page, '添加存款账户')
    await page.getByText('工商银行').click()
    await page.getByLabel('金额').fill(String(taken - 1))
    await look(page, `payment-deposit-${name}`)
    await tap(page, '确定')
    await page.locator('.payment-sums', { hasText: '差异金额-¥1.00' }).waitFor()
    await page.getByRole('tab', { name: '收款明细' }).click()
    await tap(page, '修改 现金')
    await page.getByLabel('原因').fill('找零差一元')
    await look(page, `payment-reason-${name}`)
    await tap(page, '确定')
    await look(page, `payment-rows-${name}`)
    await tap(page, '保存')
    await tap(page, '送审')
    await tap(page, '审核')
    await page.getByText('已生效').first().waitFor()
    await look(page, `payment-done-${name}`)
    const [{ status, sdOndutyShiftPaymentDtlDto: rows, sdOndutyShiftPaymentDepositDto: deposits }] =
      paymentOrders(world)
    expect(status).toBe(4)
    expect(rows).toMatchObject([
      { posAmount: taken, amount: taken - 1, diffAmount: -1, diffReason: '找零差一元' },
      { type: 100, posAmount: 100, diffAmount: 0 },
    ])
    expect(deposits).toMatchObject([{ depositAmount: taken - 1 }])
    await page.getByRole('button', { name: '更多' }).last().click()
    await tap(page, '审核日志')
    await page.getByText('创建人').waitFor()
    await look(page, `payment-log-${name}`)
  },
)
