import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { stock } from '../../server/sandbox/engine/stock'
import { orders } from '../../server/sandbox/till/orders'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { closeBrowser, look, openDevice, phone, signIn, startServer, tablet, tap, typeCode } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

const [here, first, second] = [21, 22, 23]

/** A jacket in a size that this shop doesn't have in stock. Only the given shop has some pieces. */
function lackingJacket(index: number, shopStock: number) {
  const { world } = shop.sandbox
  const jacket = catalogue(world).skus.filter(({ productName }) => productName === '防风冲锋衣')[index]
  for (const stockId of [here, first, second]) {
    stock(world).apply([
      {
        stockId,
        skuId: jacket.skuId,
        batchNo: '',
        qty: (stockId === shopStock ? 3 : 0) - stock(world).qty(stockId, jacket.skuId),
        codes: [],
      },
    ])
  }
  return { jacket, left: () => [here, first, second].map((stockId) => stock(world).qty(stockId, jacket.skuId)) }
}

async function openSale(kind: Parameters<typeof openDevice>[0]) {
  const page = await openDevice(kind)
  await signIn(page, shop.address, 'manager')
  await page.getByText('POS', { exact: true }).first().click()
  await page.getByText('1 号收银台').waitFor()
  await tap(page, '开始收银')
  await page.getByText('扫描商品开始收银').waitFor()
  return page
}

async function sellAsDelivery(page: Page, code: string) {
  await tap(page, '更多')
  await tap(page, '缺货销售')
  await page.getByText('结算时选择快递或自提').waitFor()
  await typeCode(page, code)
  await page.getByText('共 1 件').waitFor()
}

async function payCash(page: Page, amount: number) {
  await page.getByRole('button', { name: '现金' }).first().click()
  for (const digit of String(amount)) await page.locator('.van-key', { hasText: new RegExp(`^${digit}$`) }).click()
  await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
  await tap(page, '完成收款')
  await page.locator('.last-sale').waitFor()
}

test('a jacket that the shop lacks is sold for pick-up in another shop, which alone has one less', async () => {
  const { jacket, left } = lackingJacket(0, second)
  const page = await openSale(phone)
  await typeCode(page, jacket.barcode)
  await page.getByText('可用库存数量不足').waitFor()
  await sellAsDelivery(page, jacket.barcode)
  await page.getByRole('button', { name: /整单.*可选/ }).waitFor()
  await look(page, 'fulfilment-cart')
  await tap(page, '结算')
  await page.getByRole('tab', { name: '自提' }).click()
  await look(page, 'fulfilment-pick-up-empty')
  await page.getByRole('button', { name: /自提店铺/ }).click()
  await look(page, 'fulfilment-shops')
  await page.getByRole('button', { name: '解放路店' }).click()
  await page.getByText('当前自提店铺库存不足').waitFor()
  await page.getByRole('button', { name: '滨江店' }).click()
  await page.getByLabel('联系人').fill('王芳')
  await page.getByLabel('联系电话').fill('13900000001')
  await look(page, 'fulfilment-pick-up')
  await page.getByRole('button', { name: /去收款/ }).click()
  await page.getByText('待付金额').waitFor()
  // The customer cancels the payment, and the sale still knows the pick-up shop.
  await tap(page, '返回')
  await page.getByText('自提 滨江店').waitFor()
  await look(page, 'fulfilment-back')
  await tap(page, '结算')
  await page.getByRole('button', { name: /去收款/ }).click()
  await payCash(page, 1000)
  expect(left()).toEqual([0, 0, 2])
})

test('a jacket that is sold for pick-up in another shop leaves the stock here unchanged', async () => {
  const { jacket, left } = lackingJacket(2, second)
  stock(shop.sandbox.world).apply([{ stockId: here, skuId: jacket.skuId, batchNo: '', qty: 1, codes: [] }])
  const page = await openSale(phone)
  await sellAsDelivery(page, jacket.barcode)
  await page.getByRole('button', { name: /整单.*可选/ }).waitFor()
  await tap(page, '结算')
  await page.getByRole('tab', { name: '本店' }).waitFor()
  await look(page, 'fulfilment-here')
  await page.getByRole('tab', { name: '自提' }).click()
  await page.getByRole('button', { name: /自提店铺/ }).click()
  await page.getByRole('button', { name: '滨江店' }).click()
  await page.getByLabel('联系人').fill('王芳')
  await page.getByLabel('联系电话').fill('13900000001')
  await page.getByRole('tab', { name: '本店' }).waitFor({ state: 'detached' })
  await look(page, 'fulfilment-pick-up-here')
  await page.getByRole('button', { name: /去收款/ }).click()
  await page.getByText('待付金额').waitFor()
  await payCash(page, 1000)
  expect(left()).toEqual([1, 0, 2])
})

test('a jacket that the shop lacks is sent to the member, who pays the postage', async () => {
  const { jacket, left } = lackingJacket(1, first)
  const page = await openSale(tablet)
  await sellAsDelivery(page, jacket.barcode)
  await page.getByText('卡号/手机号登入').click()
  await page.getByPlaceholder('请录入会员卡号或手机号').fill('13900000001')
  await tap(page, '确定')
  await page.locator('.member-bar', { hasText: '王芳' }).waitFor()
  await page.getByText('有1个意向商品').waitFor()
  await tap(page, '关闭')
  await page.getByRole('button', { name: /整单.*可选/ }).waitFor()
  await tap(page, '结算')
  await expect.poll(() => page.getByLabel('详细地址').inputValue()).toContain('文三路 188 号')
  await look(page, 'fulfilment-parcel')
  await page.getByRole('button', { name: /会员地址/ }).click()
  await page.getByText('江南大道 20 号').waitFor()
  await look(page, 'fulfilment-addresses')
  // The customer has moved, so the address is changed.
  await page.getByRole('button', { name: '编辑' }).last().click()
  await expect.poll(() => page.getByLabel('详细地址').last().inputValue()).toBe('江南大道 20 号')
  await page.getByLabel('详细地址').last().fill('江南大道 22 号')
  await look(page, 'fulfilment-address')
  await tap(page, '保存')
  await page.getByText('已保存').waitFor()
  await tap(page, '返回')
  await page.getByRole('button', { name: /会员地址/ }).click()
  await page.getByText('江南大道 22 号').click()
  await page.getByRole('button', { name: /去收款/ }).click()
  await page.getByText('其中邮费').waitFor()
  await look(page, 'fulfilment-postage')
  await payCash(page, 1000)
  expect(left()).toEqual([0, 2, 0])
  expect(orders(shop.sandbox.world).pop()).toMatchObject({
    saleTypeId: 52,
    consigneeList: [
      { addressId: 2, consignee: '王建国', completeAddress: '江南大道 22 号', delivery: 1, posTage: 12, selfStock: '' },
    ],
  })
})
