import { beforeEach, expect, test } from 'vitest'
import { createServer } from '../../app'
import { stock } from '../engine/stock'
import { signIn, type Ask } from '../testing'
import { goods } from '../world/goods'

/* A receipt that several people work on, each with their own device. */

const sent = 'invenhub:InvMoveInoutManagement'
const receipt = 'invenhub:InvMoveInManagement'
const shop = 22

let server: ReturnType<typeof createServer>
let office: Ask
let handheld: Ask
let id: number
let lines: { id: number; skuId: number; outQty: number }[]

const read = async () => (await office(`${sent}/GetDtlResult`, { id, maxResultCount: 99 })).pagedResultDtoList.items
const count = (row: object, inQty: number) =>
  office(`${receipt}/Update`, { id, inoutDtlUpdateList: [{ ...row, inQty }] })
const lying = () => lines.map(({ skuId }) => stock(server.sandbox!.world).qty(shop, skuId))
const arrived = (before: number[]) => lying().map((qty, index) => qty - before[index])

beforeEach(async () => {
  server = createServer({})
  office = await signIn(server, 'office')
  handheld = await signIn(server, 'area')
  const asked = { businessStatus: [3], inStockId: [shop], isInType: true, status: [0], maxResultCount: 99 }
  id = (await office(`${sent}/QueryMoveInoutData`, asked)).pagedResultDtoList.items[0].id
  lines = await read()
})

test("a handheld receives only the pieces of a transfer that the office hasn't counted yet", async () => {
  const before = lying()
  for (const [index, line] of lines.entries()) await count(line, line.outQty - (index ? 0 : 1))
  const { items } = (await handheld(`${sent}/QueryScanDtl`, { id, maxResultCount: 99 })).pagedResultDtoList
  expect(items.map(({ qty }: { qty: number }) => qty)).toEqual(lines.map((_line, index) => (index ? 0 : 1)))
  const submit = (qty: number) =>
    handheld(`${sent}/CreateByScan`, { sourceId: id, isEffective: true, skuQtyList: [{ ...items[0], qty }] })
  expect(await submit(2)).toMatchObject({ isSuccess: false, result: '不能超过调拨出库数量' })
  expect(await submit(1)).toMatchObject({ isSuccess: true })
  expect(arrived(before)).toEqual(lines.map(({ outQty }) => outQty))
})

test('a handheld can close a receipt that was counted short in its form, with nothing to scan', async () => {
  const before = lying()
  for (const [index, line] of lines.entries()) await count(line, line.outQty - (index ? 0 : 1))
  const done = await handheld(`${sent}/CreateByScan`, { sourceId: id, isEffective: true, skuQtyList: [] })
  expect(done).toMatchObject({ isSuccess: true })
  expect(arrived(before)).toEqual(lines.map(({ outQty }, index) => outQty - (index ? 0 : 1)))
})

test('a wave arrives whole, though a colleague has begun to count its transfer', async () => {
  const before = lying()
  const wave = 'invenhub:ReceiveAndInspectManagement'
  const { boxes } = await handheld(`${wave}/BoxListByWaveNo`, { waveNo: 'BC0001' })
  await count(lines[0], 1)
  for (const { boxCode } of boxes) await handheld(`${wave}/QuickDelivery`, { id: 'BC0001', boxCode })
  await handheld(`${wave}/ConfirmDelivery`, { id: boxes[0].receiptInspectionId })
  expect(arrived(before)).toEqual(lines.map(({ outQty }) => outQty))
})

test('pieces counted from an unopened box stay counted when the wave of the box is confirmed', async () => {
  const before = lying()
  const wave = 'invenhub:ReceiveAndInspectManagement'
  const { boxes } = await handheld(`${wave}/BoxListByWaveNo`, { waveNo: 'BC0001' })
  await count(lines.at(-1)!, lines.at(-1)!.outQty)
  await handheld(`${wave}/QuickDelivery`, { id: 'BC0001', boxCode: boxes[0].boxCode })
  await handheld(`${wave}/ConfirmDelivery`, { id: boxes[0].receiptInspectionId })
  expect(arrived(before)).toEqual(lines.map(({ outQty }) => outQty))
})

test('a box accepts the coded pieces that were sent in it, but not the same goods from the shop', async () => {
  const wave = 'invenhub:ReceiveAndInspectManagement'
  const { skus, uniqueCodes } = goods(server.sandbox!.world)
  const [hanging, sentPiece] = [2, 4].map((status) =>
    uniqueCodes.find(({ skuId, inventoryStatus }) => skuId === 10_102 && inventoryStatus === status)!,
  )
  const { barcode: barCode } = skus.find(({ skuId }) => skuId === hanging.skuId)!
  const take = ({ skuId, productUniqueCode }: typeof hanging) =>
    office(`${wave}/CheckReceiptInspection`, {
      id: 'BC0003',
      boxCode: 'BC0003-X1',
      skuId,
      barCode,
      productUniqueCode,
      qty: 1,
    })
  expect(await take(hanging)).toEqual({ refused: `唯一码 ${hanging.productUniqueCode} 不在当前箱中` })
  expect(await take(sentPiece)).toEqual({ islast: false })
})

test('pieces that are received without a batch are booked in the batches that were sent', async () => {
  const asked = { businessStatus: [3], inStockId: [21], isInType: true, status: [0], maxResultCount: 99 }
  const bills = (await office(`${sent}/QueryMoveInoutData`, asked)).pagedResultDtoList.items
  id = bills.find(({ outQty }: { outQty: number }) => outQty === 13).id
  const creams = async () => (await read()).filter(({ batchNo }: { batchNo: string }) => batchNo)
  const [{ skuId }] = await creams()
  for (const [inQty, now] of [
    [5, [3, 2]],
    [2, [3, 4]],
  ]) {
    await office(`${receipt}/Update`, { id, inoutDtlCreatList: [{ skuId, inQty }] })
    expect((await creams()).map((line: { inQty: number }) => line.inQty)).toEqual(now)
  }
})

test("the audit of a transfer can't be reversed while its receipt has counted pieces", async () => {
  await count(lines[0], 1)
  expect(await office(`${sent}/AntiAuditBatch`, { ids: [id] })).toMatchObject({
    refused: expect.stringContaining('已清点'),
  })
  await office(`${receipt}/RemovalsQty`, { id })
  expect(await office(`${sent}/AntiAuditBatch`, { ids: [id] })).toMatchObject([{ status: 0 }])
})

test("a receipt that was read before its quantities were filled in can't be saved any more", async () => {
  const { concurrencyStamp } = await office(`${sent}/GetResult`, { id })
  await office(`${receipt}/OutToInTransfer`, { id })
  expect(await office(`${receipt}/Update`, { id, concurrencyStamp })).toMatchObject({
    refused: expect.stringContaining('修改'),
  })
})

test('a transfer can still be reversed after the sending shop has filled in its receipt', async () => {
  const manager = await signIn(server, 'manager')
  const asked = { businessStatus: [3], outStockId: [21], maxResultCount: 99 }
  ;[{ id }] = (await manager(`${sent}/QueryMoveInoutData`, asked)).pagedResultDtoList.items
  await manager(`${receipt}/OutToInTransfer`, { id })
  expect((await read()).every((line: { inQty: number; outQty: number }) => line.inQty === line.outQty)).toBe(true)
  expect(await office(`${sent}/AntiAuditBatch`, { ids: [id] })).toMatchObject([{ status: 0 }])
})

test('goods marked for codes or batches leave without them when the chain has switched both off', async () => {
  server = createServer({ sandbox: { chain: 'Sys0025=0, Sys_batchmanagement=0' } })
  office = await signIn(server, 'office')
  const { world } = server.sandbox!
  const marked = [goods(world).skus.find((sku) => sku.uniqueMgt)!, goods(world).skus.find((sku) => sku.lotMgt)!]
  const here = () => marked.map(({ skuId }) => stock(world).qty(20, skuId))
  const before = here()
  const made = await office(`${sent}/MoveInoutCreate`, {
    ...{ outOuId: 3, outStockId: 20, inOuId: 3, inStockId: shop },
    inoutDtlCreatList: marked.map(({ skuId }) => ({ skuId, outQty: 2 })),
  })
  expect(await office(`${sent}/MoveInoutFastAudit`, { id: made.id })).toMatchObject([{ status: 4 }])
  expect(here()).toEqual(before.map((qty) => qty - 2))
})
