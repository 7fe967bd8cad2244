import { beforeEach, describe, expect, test } from 'vitest'
import { createServer } from '../../app'
import { pickUpOrders } from '../bills/pickUp'
import { signIn } from '../testing'
import { goods } from '../world/goods'
import { closeMonth } from './closedMonths'
import { stock } from './stock'
import { total } from './views'

let server: ReturnType<typeof createServer>
let office: Ask
let store: Ask

/** A signed-in user who calls the inventory service. */
async function user(code: string) {
  const ask = await signIn(server, code)
  return (path: string, body?: object) => ask(`invenhub:${path}`, body)
}
type Ask = Awaited<ReturnType<typeof user>>

beforeEach(async () => {
  server = createServer({})
  office = await user('office')
  store = await user('manager')
})

const world = () => server.sandbox!.world
const sku = (article: number) => goods(world()).skus[article]
/** What the central warehouse and the first shop hold. */
const inStock = (article: number) => [20, 21].map((stockId) => stock(world()).qty(stockId, sku(article).skuId))
const review = (id: number, more = {}) => ({ ids: [id], checkResult: 1, ...more })
const sides = { outOuId: 3, outStockId: 20, inOuId: 3, inStockId: 21 }
const out = (article: number, outQty: number) => ({ skuId: sku(article).skuId, outQty })
const newTransfer = async (...lines: object[]): Promise<number> =>
  (await office('InvMoveInoutManagement/MoveInoutCreate', { ...sides, inoutDtlCreatList: lines })).id

describe('a transfer', () => {
  test('takes its goods out, its receipt brings them in, and reversing both restores the stock', async () => {
    const [there, here] = inStock(0)
    const id = await newTransfer(out(0, 5))
    await office('InvMoveInoutManagement/SendBatch', review(id))
    expect(inStock(0)).toEqual([there, here])
    expect(await office('InvMoveInoutManagement/AuditBatch', review(id))).toMatchObject([{ status: 4 }])
    expect(inStock(0)).toEqual([there - 5, here])

    const arrived = (inQty: number) => ({ id, inoutDtlCreatList: [{ skuId: sku(0).skuId, inQty }] })
    await store('InvMoveInManagement/Update', arrived(4))
    expect(await store(`InvMoveInManagement/MoveInSendCheck?moveId=${id}`)).toMatchObject([
      { outQty: 5, inQty: 4, diffQty: 1 },
    ])
    expect(await store('InvMoveInManagement/SendBatch', review(id))).toHaveProperty('refused')
    await store('InvMoveInManagement/Update', arrived(1))
    await store('InvMoveInManagement/SendBatch', review(id))
    expect(await office('InvMoveInoutManagement/AntiAuditBatch', review(id))).toHaveProperty('refused')
    await store('InvMoveInManagement/AuditBatch', review(id))
    expect(inStock(0)).toEqual([there - 5, here + 5])

    await office('InvMoveInManagement/AntiAuditBatch', review(id))
    await office('InvMoveInManagement/RemovalsQty', { id })
    await office('InvMoveInoutManagement/AntiAuditBatch', review(id))
    expect(inStock(0)).toEqual([there, here])
  })

  test('without enough stock is refused, and its check adds the saved and new pieces of a line', async () => {
    const [there] = inStock(1)
    const id = await newTransfer(out(0, 1), out(1, 1))
    const asked = { id, outOuId: 3, outStockId: 20, dtlCreateDtoList: [out(1, there + 2)] }
    const [short, ...others] = await office('InvMoveInoutManagement/CheckStock', asked)
    expect(others).toEqual([])
    expect(short).toMatchObject({ barcode: sku(1).barcode, outQty: there + 3, invQty: there, differenceQty: 3 })
    expect(short.id).toBeGreaterThan(0)

    await office('InvMoveInoutManagement/Update', { id, ...sides, inoutDtlCreatList: [out(1, there + 2)] })
    await office('InvMoveInoutManagement/SendBatch', review(id))
    const before = inStock(0)
    expect(await office('InvMoveInoutManagement/AuditBatch', review(id))).toEqual({
      refused: `当前库存不足: ${sku(1).barcode} 缺3件`,
    })
    expect(inStock(0)).toEqual(before)
    expect(await office('InvMoveInoutManagement/GetResult', { id })).toMatchObject({ outBillStatus: 1 })
  })

  test('carries each unique code once', async () => {
    const { skuId, productUniqueCode } = goods(world()).uniqueCodes.find((code) => code.stockId === 20)!
    const scan = { inoutDtlCreatList: [{ skuId, outQty: 1 }], inoutUniqueCreatList: [{ skuId, productUniqueCode }] }
    const { id } = await office('InvMoveInoutManagement/MoveInoutCreate', { ...sides, ...scan })
    expect(await office('InvMoveInoutManagement/Update', { id, ...sides, ...scan })).toEqual({
      refused: `唯一码 ${productUniqueCode} 已在单据中`,
    })
    expect(await office('InvMoveInoutManagement/GetDtlResult', { id })).toMatchObject({ totalDto: { outQty: 1 } })
  })

  test("can't be saved over a colleague's change, or after it was sent", async () => {
    const sent = { ...sides, outStockId: 21, inStockId: 20, inoutDtlCreatList: [out(0, 1)] }
    const { id } = await office('InvMoveInoutManagement/MoveInoutCreate', sent)
    const read = await office('InvMoveInoutManagement/GetResult', { id })
    await store('InvMoveInoutManagement/Update', { ...read, remark: '店长' })
    expect(await office('InvMoveInoutManagement/Update', { ...read, remark: '总部' })).toEqual({
      refused: '单据已被李敏修改，请重新打开后再保存',
    })
    await office('InvMoveInoutManagement/SendBatch', review(id))
    const { billCode, remark } = await office('InvMoveInoutManagement/GetResult', { id })
    expect(remark).toBe('店长')
    expect(await office('InvMoveInoutManagement/Update', { id, ...sides })).toEqual({
      refused: `单据${billCode}已送审，不能修改`,
    })
  })

  test("can't be created in a closed month, or audited by a customer without the right", async () => {
    const customer = await user('customer')
    const { id } = await office('InvMoveInoutManagement/MoveInoutCreate', {
      ...sides,
      inStockId: 24,
      inoutDtlCreatList: [out(0, 1)],
    })
    await office('InvMoveInoutManagement/SendBatch', review(id))
    expect(await customer('InvMoveInoutManagement/AuditBatch', review(id))).toEqual({ refused: '您没有审核权限' })
    closeMonth(world())
    expect(
      await office('HubInvPhysicalManagement/ValidationMonthBalanc', { OuId: 3, SbusinessTime: new Date() }),
    ).toHaveProperty('refused')
    expect(await office('InvMoveInoutManagement/MoveInoutCreate', sides)).toHaveProperty('refused')
  })
})

test("a shop's manager can't see or change transfers between other shops, or take their goods", async () => {
  const elsewhere = { ...sides, inStockId: 22 }
  const { id } = await office('InvMoveInoutManagement/MoveInoutCreate', {
    ...elsewhere,
    inoutDtlCreatList: [out(0, 5)],
  })
  await office('InvMoveInoutManagement/MoveInoutFastAudit', { id })
  const counted = [{ skuId: sku(0).skuId, qty: 1 }]
  expect(await store('InvMoveInoutManagement/CreateByScan', { sourceId: id, skuQtyList: counted })).toMatchObject({
    isSuccess: false,
  })
  expect(await store('InvMoveInManagement/OutToInTransfer', { id })).toHaveProperty('refused')
  expect(await store('InvMoveInoutManagement/GetDtlResult', { id })).toHaveProperty('refused')
  const { pagedResultDtoList } = await store('InvMoveInoutManagement/QueryMoveInoutData', { maxResultCount: 999 })
  expect(
    pagedResultDtoList.items.filter((bill: typeof sides) => ![bill.outStockId, bill.inStockId].includes(21)),
  ).toEqual([])

  // Requests to take goods from another shop's warehouse are refused, too.
  const taken = { outOuId: 3, outStockId: 22, dtlCreateDtoList: [{ skuId: sku(0).skuId, outQty: 1 }] }
  expect(await store('InvOtherOutManagement/Create', taken)).toEqual({ refused: '您没有该仓库的权限' })
  expect(await store('InvOtherOutManagement/Create', { ...taken, outStockId: 21 })).toHaveProperty('id')
  const fetched = { ...sides, inoutDtlCreatList: [out(0, 1)] }
  expect(await store('InvMoveInoutManagement/MoveInoutCreate', fetched)).toEqual({ refused: '您没有该仓库的权限' })
  const coming = await newTransfer(out(0, 1))
  expect(await store('InvMoveInoutManagement/GetResult', { id: coming })).toMatchObject({ id: coming })
  for (const [call, asked] of Object.entries({ Update: fetched, Delete: {}, SendBatch: {}, RemovalsQty: {} }))
    expect(await store(`InvMoveInoutManagement/${call}`, { ...asked, id: coming }), call).toHaveProperty('refused')
  const moved = { stockId: 22, moveRecordDtlList: [{ skuId: sku(0).skuId, qty: 1 }] }
  expect(await store('InvMoveRecordManagment/Create', moved)).toEqual({ refused: '您没有该仓库的权限' })
})

test('a box holds whole pieces, and no more of them than were picked', async () => {
  const { id: pickUpOrderId, qty } = await store('InvPickUpOrderManagement/GetByBillCode', {
    billCode: pickUpOrders(world())[1].billCode,
  })
  const [{ skuId, qty: picked }] = pickUpOrders(world())[1].lines
  const { id } = await store('InvPickUpOrderManagement/CreatePickUpBoxCode', { pickUpOrderId })
  const seal = (...boxDtlDtos: object[]) =>
    store('InvPickUpOrderManagement/CreatePickUpBoxDtl', { pickUpOrderId, id, boxDtlDtos })
  const all = { skuId, qty, pickUpQty: picked }
  for (const lines of [[{ ...all, pickUpQty: -1 }], [{ ...all, pickUpQty: 0.5 }], [all, all]])
    expect(await seal(...lines)).toHaveProperty('refused')
  await seal(all)
  expect(
    await store('InvPickUpOrderManagement/GetByBillCode', { billCode: pickUpOrders(world())[1].billCode }),
  ).toMatchObject({ pickUpQty: picked })
})

test('an allocation request becomes a transfer only once, even when two users do it together', async () => {
  const line = { skuId: sku(3).skuId, qty: 4 }
  const { id } = await store('InvMovereqManagement/Create', { ...sides, reqDtlCreateDtoList: [line] })
  expect(await office('InvMovereqManagement/Circulation', { id })).toHaveProperty('refused')
  await store('InvMovereqManagement/Send', review(id))
  await office('InvMovereqManagement/Audit', review(id))
  const [first, second] = await Promise.all([1, 2].map(() => office('InvMovereqManagement/Circulation', { id })))
  expect(second).toHaveProperty('refused')
  expect(await office('InvMoveInoutManagement/GetDtlResult', { id: first.id })).toMatchObject({
    totalDto: { outQty: 4 },
  })
  expect(await office('InvMovereqManagement/Get', { id })).toMatchObject({ outStatus: 2 })
})

describe('a stocktaking order', () => {
  const header = () => ({ ouId: 3, stockId: 21, firstCounter: '李敏', scopeId: 3, invTime: new Date().toISOString() })
  const page = (id: number, sign: number, currentPage: number, article: number, firstQty: unknown, mode = 0) => ({
    id,
    requestSign: sign,
    pages: 2,
    currentPage,
    overwriteOrAppend: mode,
    dtlCreateDtoList: [{ skuId: sku(article).skuId, firstQty }],
  })

  test('takes each submitted page only once, and corrects the stock at its audit', async () => {
    const { id } = await store('InvStockcountManagement/Create', header())
    const submit = (...args: [number, number, number, unknown, number?]) =>
      store('InvStockcountManagement/AppUpdate', page(id, ...args))
    await submit(1, 1, 0, 7, 1)
    await submit(1, 1, 0, 7, 1)
    expect(await store('InvStockcountManagement/Send', review(id))).toHaveProperty('refused')
    expect(await submit(1, 2, 2, '', 1)).toHaveProperty('refused')
    await submit(1, 2, 2, 5, 1)
    const counted = async () =>
      total((await store('InvStockcountManagement/Paging', { id })).pagedResultDtoList.items, 'firstQty')
    expect(await counted()).toBe(12)
    // A colleague submits before the first device gets the answer for its last page.
    for (const current of [1, 2]) await submit(5, current, 3, 1, 1)
    await submit(1, 2, 2, 5, 1)
    expect(await counted()).toBe(14)

    // The second page overwrites what was counted before, but not the first page.
    await submit(2, 1, 0, 9)
    await submit(2, 2, 0, 1)
    await store('InvStockcountManagement/Send', review(id))
    const differences = async () =>
      (await store('InvStockcountManagement/Paging', { id })).pagedResultDtoList.items.map(
        ({ invQty, firstDiffQty }: { invQty: number; firstDiffQty: number }) => [invQty, firstDiffQty],
      )
    const before = await differences()
    await store('InvStockcountManagement/Audit', review(id))
    expect([inStock(0)[1], inStock(2)[1]]).toEqual([10, 5])
    // The differences can still be read after the audit.
    expect(await differences()).toEqual(before)
    expect(await store('InvStockcountManagement/Get', { id })).toMatchObject({ countStatusName: '已盘点' })
  })

  test('that is to be counted twice takes effect after its second count', async () => {
    const { id } = await store('InvStockcountManagement/Create', { ...header(), secondCountEnabled: true })
    const submit = (sign: number, firstQty: number) =>
      store('InvStockcountManagement/AppUpdate', { ...page(id, sign, 1, 0, firstQty), pages: 1 })
    await submit(1, 3)
    await store('InvStockcountManagement/Send', review(id))
    expect(await store('InvStockcountManagement/Audit', review(id))).toHaveProperty('refused')
    await store('InvStockcountManagement/AntiSend', review(id))
    await submit(2, 4)
    await store('InvStockcountManagement/Send', review(id))
    await store('InvStockcountManagement/Audit', review(id))
    expect(inStock(0)[1]).toBe(4)
  })

  test("doesn't repeat a correction that another order of the same hour has made", async () => {
    const orders = [
      await store('InvStockcountManagement/Create', header()),
      await store('InvStockcountManagement/Create', header()),
    ]
    const counted = inStock(0)[1] + 1
    for (const { id } of orders) {
      await store('InvStockcountManagement/AppUpdate', { ...page(id, 1, 1, 0, counted), pages: 1 })
      await store('InvStockcountManagement/Send', review(id))
      await store('InvStockcountManagement/Audit', review(id))
      expect(inStock(0)[1]).toBe(counted)
    }
    // Reversing the counts restores the stock as it was.
    for (const { id } of orders) await office('InvStockcountManagement/AntiAudit', review(id))
    expect(inStock(0)[1]).toBe(counted - 1)
  })

  test('keeps the counted stock when a sale from before the count is booked later', async () => {
    const there = goods(world()).skus.findIndex((_sku, article) => inStock(article)[1] > 2)
    const [now, { skuId }] = [Date.now(), sku(there)]
    const before = inStock(there)[1]
    const audit = async (hoursAgo: number, counted: number) => {
      const invTime = new Date(now - hoursAgo * 3_600_000).toISOString()
      const { id } = await store('InvStockcountManagement/Create', { ...header(), invTime })
      await store('InvStockcountManagement/AppUpdate', { ...page(id, 1, 1, there, counted), pages: 1 })
      await store('InvStockcountManagement/Send', review(id))
      await store('InvStockcountManagement/Audit', review(id))
      return id
    }
    const last = await audit(1, before - 1)
    const first = await audit(3, before - 1)
    expect(inStock(there)[1]).toBe(before - 1)
    const sold = { stockId: 21, skuId, batchNo: '', qty: -1, codes: [] }
    stock(world()).apply([sold], { at: now - 2 * 3_600_000 })
    expect(inStock(there)[1]).toBe(before - 1)
    // Once the counts are reversed, only that sale remains booked.
    for (const id of [last, first]) await office('InvStockcountManagement/AntiAudit', review(id))
    expect(inStock(there)[1]).toBe(before - 1)
  })
})
