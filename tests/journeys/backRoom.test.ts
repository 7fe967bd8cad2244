import { afterAll, beforeAll, expect, test } from 'vitest'
import { pickUpOrders } from '../../server/sandbox/bills/pickUp'
import { locationBindings, locationOf, storageLocations } from '../../server/sandbox/bills/storageLocations'
import { waves } from '../../server/sandbox/bills/wave'
import { stock } from '../../server/sandbox/engine/stock'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { closeBrowser, look, openDevice, signIn, startServer, tap, terminal, typeCode } from './shop'

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(async () => {
  shop.stop()
  await closeBrowser()
})

/** Opens a function of store affairs as the clerk does. */
async function open(name: string) {
  const page = await openDevice(terminal)
  await signIn(page, shop.address, 'manager')
  await page.goto(`${shop.address}/#/pages/inv/index/index`)
  await page.locator('.menu-tiles .tile', { hasText: name }).click()
  await page.locator('.scan-desk').waitFor()
  const scan = async (code: string, answer: string) => {
    await typeCode(page, code)
    await page.locator('.scan-answer', { hasText: answer }).waitFor()
  }
  return { page, scan }
}

test('a pick-up order is packed into two boxes, with a reload in between', async () => {
  const { world } = shop.sandbox
  const order = pickUpOrders(world)[1]
  const skus = order.lines.map((line) => catalogue(world).sku(line.skuId))
  const { page, scan } = await open('拣货装箱')
  await scan(order.billCode, order.billCode)
  await scan(skus[0].barcode, skus[0].productName)
  await scan(skus[0].barcode, '2')
  await scan(skus[0].barcode, '不能大于来源数量')
  await scan('6901234500017', '不存在该商品')
  await look(page, 'packing')

  await page.reload()
  await page.locator('.packing-box', { hasText: '2 件' }).waitFor()
  await tap(page, '封箱')
  await page.getByRole('alertdialog').getByRole('button', { name: '封箱' }).click()
  await page.locator('.packing-box', { hasText: '-02' }).waitFor()
  for (const [at, qty] of [
    [1, 1],
    [2, 3],
  ])
    for (let piece = 1; piece <= qty; piece++) await scan(skus[at].barcode, skus[at].productName)
  await look(page, 'packing-complete')
  await tap(page, '装箱完成')
  await page.getByRole('alertdialog').getByRole('button', { name: '装箱完成' }).click()
  await page.getByText('提交任务成功').waitFor()
  expect(order.pickUpStatus).toBe(3)
  expect(order.boxes.map(({ lines }) => lines.reduce((sum, line) => sum + line.pickUpQty, 0))).toEqual([2, 4])
})

test('one box of a wave is scanned by piece, one taken as it is, and the shop has its goods', async () => {
  const { world } = shop.sandbox
  const wave = waves(world).find(({ boxes }) => boxes[0].lines[0].bill.inStockId === 21)!
  const [first, second] = wave.boxes
  const pieces = () =>
    wave.boxes.flatMap(({ lines }) => lines).reduce((sum, { line }) => sum + stock(world).qty(21, line.skuId), 0)
  const [before, sent] = [
    pieces(),
    wave.boxes.flatMap(({ lines }) => lines).reduce((sum, { line }) => sum + line.outQty, 0),
  ]

  const { page, scan } = await open('收货验收')
  await scan(wave.waveNo, wave.waveNo)
  await look(page, 'wave-boxes')
  await scan(first.boxCode.toLowerCase(), first.boxCode)
  await scan('6901234500208', '不在当前箱中')
  for (const { line } of first.lines) {
    const { barcode, productName } = catalogue(world).sku(line.skuId)
    for (let piece = 1; piece <= line.outQty; piece++) await scan(barcode, productName)
  }
  await page.locator('.wave-head', { hasText: second.boxCode }).waitFor()
  await look(page, 'wave-next-box')
  await tap(page, '快速收货')
  await tap(page, '继续')
  await page.getByRole('alertdialog').getByRole('button', { name: '快速收货' }).click()
  await page.locator('.wave-head', { hasText: '各箱已收完' }).waitFor()
  await tap(page, '确认收货')
  await page.getByRole('alertdialog').getByRole('button', { name: '确认收货' }).click()
  await page.getByText('提交任务成功').waitFor()
  expect(pieces() - before).toBe(sent)
})

test('goods get a storage place, which then lists them; batches show their expiry dates', async () => {
  const { world } = shop.sandbox
  const [shirt, pants] = [catalogue(world).skus[0], catalogue(world).skus[9]]
  const heldAt = (code: string) =>
    locationBindings(world)
      .filter(({ stockId, locationId }) => stockId === 21 && locationOf(world, locationId).locationCode === code)
      .map(({ skuId }) => skuId)
  const free = storageLocations(world).find(
    ({ stockId, locationCode }) => stockId === 21 && !heldAt(locationCode).length,
  )!.locationCode

  const { page, scan } = await open('储位绑定')
  await scan('A-99-9', '储位不存在')
  await scan(free, free)
  await scan(shirt.barcode, `→ ${free}`)
  await typeCode(page, pants.productCode)
  await page.locator('.product-choice').first().waitFor()
  await look(page, 'location-choose')
  await page.locator('.product-choice', { hasText: pants.barcode }).click()
  await page.locator('.scan-answer', { hasText: pants.productName }).waitFor()
  expect(heldAt(free)).toEqual([shirt.skuId, pants.skuId])
  await page.getByRole('tab', { name: '查看储位' }).click()
  await scan(free, '2 种商品')
  await look(page, 'location-holds')
  await tap(page, '返回')
  await tap(page, '仍然离开')

  await page.locator('.menu-tiles .tile', { hasText: '批次库存查询' }).click()
  await page.locator('.batch-stock').first().waitFor()
  await look(page, 'batch-stock')
})
