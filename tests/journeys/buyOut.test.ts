import { afterAll, beforeAll, expect, test } from 'vitest'
import { billsMadeFrom } from '../../server/sandbox/bills/progress'
import { request, buyOut } from '../../server/sandbox/bills/transfer'
import { goods } from '../../server/sandbox/world/goods'
import { billsOf } from '../../server/sandbox/engine/bills'
import { closeBrowser, look, openDevice, phone, scan, signIn, startServer, tablet, tap } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

test('a buy-out order circulated by the office makes one allocation request despite a lost answer', async () => {
  const { world } = shop.sandbox
  const { barcode, skuId } = goods(world).skus[0]

  const manager = await openDevice(phone)
  await signIn(manager, shop.address, 'manager')
  await manager.goto(`${shop.address}/#/pages/inv/buyOutOrder/buyOutOrderList`)
  await tap(manager, '新增')
  await manager.getByRole('button', { name: /^买断方案/ }).click()
  await manager.getByText('春季基础款买断').last().click()
  await scan(manager, barcode, barcode)
  await manager.locator('.bill-sum b', { hasText: /^2$/ }).waitFor()
  // Unsaved input survives a reload, and more goods are added to it.
  await manager.reload()
  await manager.locator('.bill-sum b', { hasText: /^2$/ }).waitFor()
  await scan(manager, barcode)
  await manager.locator('.bill-sum b', { hasText: /^3$/ }).waitFor()
  await tap(manager, '保存')
  await tap(manager, '送审')
  await manager.locator('.bill-head', { hasText: '已送审' }).waitFor()
  await look(manager, 'buyout-sent')
  const billCode = (await manager.locator('.bill-head strong').textContent())!

  const office = await openDevice(tablet)
  await signIn(office, shop.address, 'office')
  await office.goto(`${shop.address}/#/pages/inv/buyOutOrder/buyOutOrderList`)
  await office.locator('.bill-card', { hasText: billCode }).click()
  await office.locator('.bill-head', { hasText: billCode }).waitFor()
  await tap(office, '审核')
  await office.locator('.bill-head', { hasText: '已生效' }).waitFor()

  const circulate = async () => {
    await tap(office, '流转')
    await office.getByText('中心仓').last().click()
  }
  await office.route('**/BuyOutOrder/Circulation', async (route) => {
    await route.fetch()
    await route.abort()
  })
  await circulate()
  await office.getByText('请先到调拨申请单中查看').waitFor()
  await look(office, 'buyout-unanswered')
  await tap(office, '确定')
  await office.unroute('**/BuyOutOrder/Circulation')
  await circulate()
  await office.getByText(`单据${billCode}已流转，没有剩余数量`).waitFor()

  const order = billsOf(world, buyOut).find((bill) => bill.billCode === billCode)!
  expect(billsMadeFrom(world, request, billCode)).toMatchObject([
    { outStockId: 20, inStockId: 21, lines: [{ skuId, qty: 3 }] },
  ])
  expect(order.lines).toMatchObject([{ skuId, qty: 3 }])
})

test('on a tablet a list marks the record that is open', async () => {
  const office = await openDevice(tablet)
  await signIn(office, shop.address, 'office')
  for (const list of ['buyOutOrder/buyOutOrderList', 'stocktakingOrder/stocktakingOrderList']) {
    await office.goto(`${shop.address}/#/pages/inv/${list}`)
    const cards = office.locator(`[data-route="pages/inv/${list}"] .list-card`)
    const marked = office.locator(`[data-route="pages/inv/${list}"] .list-card.chosen`)
    for (const at of [1, 0]) {
      await cards.nth(at).click()
      // Exactly one card is marked, that of the open record.
      await expect.poll(() => marked.allInnerTexts()).toEqual([await cards.nth(at).innerText()])
    }
  }
})
