import { afterAll, beforeAll, expect, test } from 'vitest'
import { otherOut, otherOutReq } from '../../server/sandbox/bills/otherGoods'
import { progressOf } from '../../server/sandbox/bills/progress'
import { billsOf } from '../../server/sandbox/engine/bills'
import { stock } from '../../server/sandbox/engine/stock'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { closeBrowser, look, openDevice, phone, scan, signIn, startServer, tablet, tap } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

test('samples that a store applies for go out as far as in stock, and found goods are received', async () => {
  const { world } = shop.sandbox
  const here = 21
  const goods = catalogue(world).skus.find(
    (sku) => sku.status && !sku.uniqueMgt && !sku.lotMgt && !sku.isCombine && !sku.serviceProductEnabled,
  )!
  const lying = () => stock(world).qty(here, goods.skuId)
  const bring = (qty: number) =>
    stock(world).apply([{ stockId: here, skuId: goods.skuId, batchNo: '', qty, codes: [] }])
  bring(5 - lying())

  const manager = await openDevice(phone)
  await signIn(manager, shop.address, 'manager')
  await manager.goto(`${shop.address}/#/pages/inv/otherOutOfStockApply/otherOutOfStockApplyList`)
  await tap(manager, '新增')
  await manager.getByText('人民路店仓').last().waitFor()
  await scan(manager, ...Array<string>(5).fill(goods.barcode))
  await tap(manager, '送审')
  await manager.locator('.bill-head', { hasText: '已送审' }).waitFor()
  await look(manager, 'other-applied')
  const billCode = (await manager.locator('.bill-head strong').textContent())!

  const office = await openDevice(tablet)
  await signIn(office, shop.address, 'office')
  const openList = async (name: string) => {
    await office.goto(`${shop.address}/#/pages/inv/${name}/${name}List`)
    await office.locator(`[data-route="pages/inv/${name}/${name}List"]`).waitFor()
  }
  const head = (text: string) => office.locator('.bill-head', { hasText: text }).waitFor()
  const audit = async () => {
    await tap(office, '送审')
    await tap(office, '审核')
    await tap(office, '确定')
    await office.getByRole('button', { name: '反审核', exact: true }).waitFor()
  }
  await openList('otherOutOfStockApply')
  await office.getByRole('tab', { name: '已送审' }).click()
  await office.locator('.bill-card', { hasText: billCode }).click()
  await head(billCode)
  await tap(office, '审核')
  await tap(office, '确定')
  await head('已生效')

  // Two pieces are sold meanwhile.
  bring(-2)
  await openList('otherOuthousingReceipts')
  await tap(office, '新增')
  await tap(office, '由申请单流转')
  await office.locator('.bill-card', { hasText: billCode }).click()
  await tap(office, '流转')
  await office.getByText(`来源单号 ${billCode}`).waitFor()
  await office
    .locator('.btn.text', { hasText: /^更多$/ })
    .last()
    .click()
  await tap(office, '清除数量')
  await office.locator('.dialog-mask').getByText('清除数量', { exact: true }).click()
  await office.locator('.bill-sum b', { hasText: /^0$/ }).waitFor()
  await scan(office, ...Array<string>(5).fill(goods.barcode))
  await office.getByText('库存数量').waitFor()
  await look(office, 'other-short')
  await tap(office, '自动调整差异')
  await office.locator('.bill-sum b', { hasText: /^3$/ }).waitFor()
  await audit()
  await look(office, 'other-sent')
  expect(lying()).toBe(0)
  const source = billsOf(world, otherOutReq).find((bill) => bill.billCode === billCode)!
  expect(progressOf(world, source, otherOut)).toMatchObject([{ reqQty: 5, outQty: 3 }])

  await manager.goto(`${shop.address}/#/pages/inv/otherWarehousingReceipts/otherWarehousingReceiptsList`)
  await manager.locator('[data-route="pages/inv/otherWarehousingReceipts/otherWarehousingReceiptsList"]').waitFor()
  await tap(manager, '新增')
  await tap(manager, '手工新增')
  await scan(manager, goods.barcode)
  await tap(manager, '送审')
  await tap(manager, '审核')
  await tap(manager, '确定')
  await manager.locator('.bill-head', { hasText: '已生效' }).waitFor()
  expect(lying()).toBe(1)

  await manager.goto(`${shop.address}/#/pages/inv/statistics/statistics`)
  for (const [name, qty] of [
    ['出库统计', '3'],
    ['入库统计', '1'],
  ]) {
    await manager.getByText(name, { exact: true }).click()
    await manager.locator('.statement-sum b', { hasText: new RegExp(`^${qty}$`) }).waitFor()
    await look(manager, `other-statement-${qty}`)
    await manager.goBack()
  }
})
