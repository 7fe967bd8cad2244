import { beforeEach, expect, test } from 'vitest'
import { createServer } from '../../app'
import { billsOf } from '../engine/bills'
import { stock } from '../engine/stock'
import { signIn, type Ask } from '../testing'
import { goods } from '../world/goods'
import { damage } from './damage'
import { transferOut } from './transfer'

let office: (path: string, body?: object) => ReturnType<Ask>
let server: ReturnType<typeof createServer>

beforeEach(async () => {
  server = createServer({})
  const ask = await signIn(server, 'office')
  office = (path, body) => ask(path.includes(':') ? path : `invenhub:${path}`, body)
})

test('a receipt takes at most the open pieces of its application, and reopens those it gives up', async () => {
  const { skuId, barcode } = goods(server.sandbox!.world).skus[0]
  const lying = () => stock(server.sandbox!.world).qty(20, skuId)
  const before = lying()
  const line = (qty: number) => ({ skuId, qty })
  const place = { outOuId: 3, outStockId: 20 }
  const [application, receipt] = ['InvOtherOutReqManagement', 'InvOtherOutManagement']

  const { id } = await office(`${application}/Create`, { ...place, reqDtlCreateDtoList: [line(5)] })
  expect(await office(`${application}/Circulation`, { id })).toHaveProperty('refused')
  await office(`${application}/Send`, { ids: [id] })
  await office(`${application}/Audit`, { ids: [id] })
  const made = await office(`${application}/Circulation`, { id })
  // A lost answer or a second tap makes no second receipt.
  expect(await office(`${application}/Circulation`, { id })).toHaveProperty('refused')
  const { sBillNo } = await office(`${receipt}/Get`, { id: made.id })
  const [held] = (await office(`${receipt}/Paging`, { id: made.id })).pagedResultDtoList.items
  expect(held).toMatchObject({ barcode, outQty: 5 })

  expect(
    await office(`${receipt}/Update`, { id: made.id, dtlUpdateDtoList: [{ id: held.id, outQty: 6 }] }),
  ).toHaveProperty('refused')
  await office(`${receipt}/Update`, { id: made.id, dtlUpdateDtoList: [{ id: held.id, outQty: 3 }] })
  expect(await office('PublicManagement/SbillDateQuery', { billCode: sBillNo, billType: 19 })).toMatchObject([
    { skuId, qty: 2 },
  ])
  await office(`${receipt}/Send`, { ids: [made.id] })
  await office(`${receipt}/Audit`, { ids: [made.id] })
  expect(lying()).toBe(before - 3)
  expect((await office(`${application}/QueryDataPage`, { id, isSource: true })).pagedResultDtoList.items).toMatchObject(
    [{ outStatus: 2 }],
  )

  const statement = await office('invreport:InvOutReportManagement/QueryByBill', {
    stockId: [20],
    effectiveTimeStart: new Date(Date.now() - 60_000),
  })
  expect(statement).toMatchObject({ totalDto: { billCount: 1, qty: 3 } })
})

test('a buy-out order is saved with all its lines, and its allocation requests never exceed them', async () => {
  const [one, other, , outside] = [0, 1, 2, 40].map((at) => goods(server.sandbox!.world).skus[at].skuId)
  const order = 'mplan:BuyOutOrder'
  const header = { ouId: 3, shopId: 11, buyOutId: 701 }
  expect(await office(`${order}/Create`, { ...header, detail: [{ skuId: outside, qty: 1 }] })).toEqual({
    refused: '商品不在买断方案内!',
  })
  const { id } = await office(`${order}/Create`, {
    ...header,
    detail: [
      { skuId: one, qty: 4 },
      { skuId: other, qty: 2 },
    ],
  })
  const read = () => office(`${order}/Get`, { id })
  const { detail, ...saved } = await read()
  await office(`${order}/Update`, { ...saved, detail: [{ ...detail[0], qty: 5 }] })
  expect((await read()).detail).toMatchObject([{ skuId: one, qty: 5, price: 58.05, amount: 290.25 }])
  // A user who loaded the order before that change would undo it.
  expect(await office(`${order}/Update`, { ...saved, detail })).toHaveProperty('refused')

  const circulate = () => office(`${order}/Circulation`, { orderId: id, shopIds: [11], isOut: false, stockId: 20 })
  expect(await circulate()).toHaveProperty('refused')
  await office(`${order}/Send`, { ids: [id] })
  await office(`${order}/Audit`, { ids: [id] })
  const made = await circulate()
  const [line] = (await office('InvMovereqManagement/Paging', { id: made })).pagedResultDtoList.items
  expect(line).toMatchObject({ skuId: one, qty: 5 })
  const change = (qty: number) =>
    office('InvMovereqManagement/Update', { id: made, reqDtlUpdateDtoList: [{ ...line, qty }] })
  expect(await change(6)).toHaveProperty('refused')
  expect(await circulate()).toHaveProperty('refused')
  // Pieces that a request gives up can be requested again.
  await change(3)
  const rest = await circulate()
  expect((await office('InvMovereqManagement/Paging', { id: rest })).pagedResultDtoList.items).toMatchObject([
    { skuId: one, qty: 2 },
  ])
})

test('a transfer of damaged goods belongs to their shop, and coats wait for their unique codes', async () => {
  const { world } = server.sandbox!
  const bill = billsOf(world, damage).find(({ status, stockId }) => status === 4 && stockId === 21)!
  const coat = goods(world).uniqueCodes.find((code) => code.stockId === 21 && code.inventoryStatus === 2)!
  const shirt = goods(world).skus.find((sku) => !sku.uniqueMgt && !sku.lotMgt)!
  bill.lines = [coat, shirt].map(({ skuId }, id) => ({ ...bill.lines[0], id: 91_000 + id, skuId, qty: 1, batchNo: '' }))
  const [{ result }] = await office('InvDefectreqManagement/Circulation', { ids: [bill.id], stockId: 23 })
  const transfer = billsOf(world, transferOut).find(({ billCode }) => result.includes(billCode))!
  expect(transfer).toMatchObject({ createdBy: '李敏', lines: [{ outQty: 0 }, { outQty: 1 }] })

  const shop = await signIn(server, 'manager')
  const ask = (method: string, body: object) => shop(`invenhub:InvMoveInoutManagement/${method}`, body)
  const { productUniqueCode } = coat
  const codes = [{ skuId: coat.skuId, productUniqueCode, outQty: 1, inQty: 0 }]
  const add = [{ skuId: coat.skuId, outQty: 1 }]
  await ask('Update', { id: transfer.id, inoutDtlCreatList: add, inoutUniqueCreatList: codes })
  expect(transfer.lines.map(({ outQty }) => outQty)).toEqual([1, 1])
  await ask('SendBatch', { ids: [transfer.id] })
  expect(transfer.outBillStatus).toBe(1)
})
