import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { stock } from '../../server/sandbox/engine/stock'
import { startPrintService } from '../../server/sandbox/printService'
import { orders } from '../../server/sandbox/till/orders'
import { parameters } from '../../server/sandbox/engine/parameters'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { closeBrowser, look, openDevice, phone, signIn, startServer, tap, terminal, typeCode } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
let printer: ReturnType<typeof startPrintService>
beforeAll(async () => {
  shop = await startServer()
  printer = startPrintService(0)
  await once(printer, 'listening')
  process.env.PRINT_PORT = String((printer.address() as AddressInfo).port)
})
afterAll(async () => {
  shop.stop()
  printer.close()
  await closeBrowser()
})

const due = (page: Page, amount: string) => page.locator('.cart-sum > .money', { hasText: amount }).waitFor()

async function openTill(page: Page, cashier?: string) {
  await signIn(page, shop.address, 'manager')
  await page.getByText('POS', { exact: true }).first().click()
  await page.getByText('1 号收银台').waitFor()
  if (cashier) {
    await page.getByRole('button', { name: /收银员/ }).click()
    await page.getByRole('button', { name: cashier }).click()
  }
  await tap(page, '开始收银')
  await page.getByText('扫描商品开始收银').waitFor()
}

const code = (productId: number) => {
  const { world } = shop.sandbox
  return catalogue(world).skus.find((sku) => sku.productId === productId && stock(world).qty(21, sku.skuId) > 4)!
    .barcode
}

test('promotions of lines and of the whole order and a joint gift add up to the cent in one sale', async () => {
  const { world } = shop.sandbox
  const [shirt, cardigan] = [code(1001), code(1004)]
  const page = await openDevice(phone)
  await openTill(page)
  await typeCode(page, shirt)
  await typeCode(page, shirt)
  await due(page, '258.00')

  await typeCode(page, cardigan)
  await page.getByRole('dialog', { name: '选择促销活动' }).waitFor()
  await look(page, 'promotion-choice')
  await page.getByRole('button', { name: '针织开衫 8 折' }).click()
  await due(page, '465.20')
  await page.waitForTimeout(400)
  // One more piece brings the order above the promotion's limit.
  await page.getByRole('button', { name: '增加' }).last().click()
  await due(page, '672.40')
  await look(page, 'promotion-cart')

  await page.getByRole('button', { name: /整单.*可选/ }).click()
  await look(page, 'promotion-whole-order')
  await page.getByRole('button', { name: /满 500 减 50/ }).click()
  await due(page, '622.40')
  await page.getByRole('button', { name: /联赠/ }).click()
  await look(page, 'promotion-joint-gift')
  await page.getByRole('button', { name: /停车券/ }).click()
  await page.getByRole('button', { name: /停车券/ }).waitFor()
  await look(page, 'promotion-chosen')

  await tap(page, '结算')
  await page.getByRole('button', { name: '现金' }).click()
  await page.locator('.number-pad').getByRole('button', { name: '确定' }).click()
  await tap(page, '完成收款')
  await page.locator('.last-sale').waitFor()
  const paper = await openDevice(phone)
  await paper.goto(`http://localhost:${process.env.PRINT_PORT}/`)
  await paper.locator('#paper', { hasText: '622.40' }).waitFor()
  await look(paper, 'promotion-receipt')
  expect(orders(world)[0]).toMatchObject({
    payamount: '622.40',
    activityName: '商场联赠：停车券',
    activityList: [{}, {}],
  })
})

test('a cashier is informed of changed prices, and add-on socks count only beside their trousers', async () => {
  const page = await openDevice(terminal)
  await openTill(page, '林晓')
  await page.getByRole('dialog', { name: '变价通知' }).waitFor()
  await look(page, 'notice')
  await tap(page, '下一条')
  await page.getByText('运动裤加价换购').waitFor()
  await tap(page, '换购商品')
  await page.getByText('棉袜三双装').first().waitFor()
  await look(page, 'notice-goods')
  await page.goBack()
  await tap(page, '确认已知')
  await page.getByText('针织开衫 8 折').waitFor()
  await tap(page, '确认已知')
  await page.getByRole('dialog', { name: '变价通知' }).waitFor({ state: 'detached' })

  await typeCode(page, code(1015))
  await due(page, '159.00')
  await tap(page, '换购')
  await page.getByText('可换购数量：1').waitFor()
  await look(page, 'exchange-goods')
  await page
    .getByRole('button', { name: /棉袜三双装/ })
    .first()
    .click()
  await due(page, '168.90')
  await look(page, 'exchange-cart')

  // The socks were offered with the trousers, so the customer doesn't want them alone.
  await page.getByRole('button', { name: /^改价 束脚运动裤/ }).click()
  await look(page, 'exchange-line')
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).click()
  await due(page, '0.00')
  await tap(page, '结算')
  await page.getByText(/换购条件未满足/).waitFor()
  await look(page, 'exchange-unmet')
  await tap(page, '确定')
  await page.getByRole('button', { name: /运动裤加价换购/ }).click()
  await tap(page, '正常销售')
  await due(page, '29.90')
})

test('in a chain that always takes the best promotion, nobody chooses', async () => {
  parameters(shop.sandbox.world).SD0058 = '3'
  const page = await openDevice(phone)
  await openTill(page)
  await typeCode(page, code(1004))
  await due(page, '189.00')
})
