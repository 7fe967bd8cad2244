import { once } from 'node:events'
import type { Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { createAdaptorServer } from '@hono/node-server'
import { beforeEach, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { createServer } from '../../app'
import { arrival, stockIn } from '../bills/purchase/kinds'
import { billsOf } from '../engine/bills'
import { signIn, type Ask } from '../testing'
import { outbound, shipment } from '../wholesale/kinds'
import { dayOf, dayText } from '../world/clock'
import { goods } from '../world/goods'
import { stock } from '../engine/stock'

let server: ReturnType<typeof createServer>
let office: Ask
let clerk: Ask

beforeEach(async () => {
  server = createServer({})
  office = await signIn(server, 'office')
  clerk = await signIn(server, 'clerk')
})

interface Row {
  skuId: number
  batchNo: string
  barcode: string
  barCode: string
  qty: number
}

const lying = (stockId: number, { skuId }: Row) => stock(server.sandbox!.world).qty(stockId, skuId)
const rowsOf = ({ items, pagedResultDtoList }: any) => items ?? pagedResultDtoList.items // eslint-disable-line @typescript-eslint/no-explicit-any -- lists answer in either form
const today = `${dayText(dayOf(Date.now()))} 23:59:59`
const lastWeek = dayText(dayOf(Date.now()) - 6)

test.each([
  ['a transfer', false],
  ['a transfer whose quantities were filled in', true],
])('a clerk can receive %s only once, with the batches and codes that were scanned', async (_case, isFilledIn) => {
  const service = 'invenhub:InvMoveInoutManagement'
  const asked = {
    routeName: 'transferOutOfStock',
    businessStatus: [3],
    inStockId: [21],
    outCheckTimeStart: lastWeek,
    outCheckTimeEnd: today,
    maxResultCount: 999,
  }
  const bills = rowsOf(await clerk(`${service}/QueryMoveInoutData`, asked))
  const bill = bills.find(({ outQty }: { outQty: number }) => outQty === 13)
  const read = async (): Promise<Row[]> =>
    rowsOf(
      await clerk(`${service}/QueryScanDtl`, {
        id: bill.id,
        isOnlyDiff: 'false',
        skipCount: '0',
        maxResultCount: '300',
      }),
    )
  if (isFilledIn) await office(`invenhub:InvMoveInManagement/OutToInTransfer?MoveId=${bill.id}`)
  const [shirt, ring, cream, newerCream] = await read()
  expect([cream.skuId === newerCream.skuId, cream.qty, newerCream.qty]).toEqual([true, 3, 4])
  const before = [shirt, ring, cream].map((line) => lying(21, line))

  const codes = ['000101', '000102'].map((piece) => ring.barcode + piece)
  const submit = (...skuQtyList: object[]) =>
    clerk(`${service}/CreateByScan`, { sourceId: bill.id, isEffective: true, skuQtyList })
  expect(await submit({ ...shirt, qty: 5 })).toMatchObject({ isSuccess: false, result: '不能超过调拨出库数量' })
  // Without its unique code nobody knows which piece has arrived.
  expect(await submit(ring)).toMatchObject({ isSuccess: false })
  const counted = [{ ...shirt, qty: 3 }, { ...ring, productUniqueCodes: codes }, cream, newerCream]
  expect(await submit(...counted)).toMatchObject({ isSuccess: true, billCode: bill.billCode })
  expect([shirt, ring, cream].map((line, index) => lying(21, line) - before[index])).toEqual([3, 2, 7])
  expect(await submit(...counted)).toMatchObject({ isSuccess: false })
  expect((await read()).map(({ qty }) => qty)).toEqual([0, 0, 0, 0])
})

test.each([
  ['invenhub:InvMovereqManagement', 'QueryData', { businessStatus: [1], outStockId: [20] }, 20, -1],
  ['invenhub:InvOtherOutReqManagement', 'QueryDataPage', { businessStatus: [1], outStockId: [21] }, 21, -1],
  ['invenhub:InvOtherInReqManagement', 'QueryDataPage', { businessStatus: 1, inStockId: [21] }, 21, 1],
] as const)(
  '%s never books more pieces than its bill has left, even when two clerks scan it',
  async (service, query, asked, stockId, sign) => {
    const bill = rowsOf(
      await office(`${service}/${query}`, {
        ...asked,
        checkTimeStart: lastWeek,
        checkTimeEnd: today,
        maxResultCount: 999,
      }),
    ).at(-1)
    const read = async (): Promise<Row[]> =>
      rowsOf(await office(`${service}/QueryScanDtl`, { id: bill.id, skipCount: 0, maxResultCount: 300 }))
    const submit = (...skuQtyList: object[]) =>
      office(`${service}/CreateByScan`, { sourceId: bill.id, isEffective: true, skuQtyList })
    const [first, second] = await read()
    const before = lying(stockId, first)
    expect(await submit({ ...first, qty: 1 })).toMatchObject({ isSuccess: true, billCode: expect.any(String) })
    expect(await submit(first, second)).toMatchObject({
      isSuccess: false,
      result: `数量大于来源单剩余数量${first.qty - 1}，请调整`,
    })
    const [left] = await read()
    expect(left.qty).toBe(first.qty - 1)
    expect(await submit(left, second)).toMatchObject({ isSuccess: true, result: '' })
    expect(lying(stockId, first)).toBe(before + sign * first.qty)
  },
)

test('a delivery can be received in parts, and the device is told when each part is booked', async () => {
  const service = 'scm:ScmArrivalOrderManager'
  const asked = {
    anyBillCode: '',
    supplierId: [],
    businessStatus: [0],
    stockId: [21],
    checkTimeStart: lastWeek,
    checkTimeEnd: today,
    purchaseOuId: [3],
    maxResultCount: 999,
    skipLastId: 0,
  }
  const [bill] = rowsOf(await clerk(`${service}/QueryDataFirstTimeCreateInByApp`, asked))
  expect(bill).toMatchObject({ qty: 40, businessStatus: 0, checkTime: expect.any(String) })
  const read = async (): Promise<Row[]> =>
    rowsOf(await clerk(`${service}/QueryScanDtl`, { scmArrivalOrderId: bill.id, skipCount: 0, maxResultCount: 300 }))
  const [trousers, , ring, cream, newerCream] = await read()
  const before = lying(21, trousers)

  const http = createAdaptorServer({ fetch: server.app.fetch }) as Server
  http.on('upgrade', server.sandbox!.upgrade)
  await new Promise<void>((resolve) => http.listen(0, resolve))
  const socket = new WebSocket(
    `ws://localhost:${(http.address() as AddressInfo).port}/invenhub/hubs/bills?access_token=${clerk.token}`,
  )
  const received: string[] = []
  socket.on('message', (text) => received.push(...String(text).split('\u001e').filter(Boolean)))
  await once(socket, 'open')
  socket.send('{"protocol":"json","version":1}\u001e')
  await vi.waitFor(() => expect(received).toEqual(['{}']))

  const submit = async (...detail: object[]) => {
    received.length = 0
    const reply = await clerk(`${service}/CreateByScan`, {
      arrivalOrderId: bill.id,
      isScanCode: true,
      remark: ' 由APP采购入库扫描产生',
      billStatus: 4,
      detail,
    })
    if (reply.isSuccess) await vi.waitFor(() => expect(received.at(-1)).toContain('CreateComplete'))
    return reply.isSuccess ? JSON.parse(received.at(-1)!).arguments[0].model : reply
  }
  const codes = ['000201', '000202'].map((piece) => ring.barcode + piece)
  expect(
    await submit({ ...trousers, qty: 9 }, { ...ring, productUniqueCodes: codes }, { ...newerCream, qty: 2 }),
  ).toMatchObject({ isSuccess: true, billCode: expect.stringMatching(/^CR/) })
  expect(lying(21, trousers)).toBe(before + 9)
  expect((await read()).map(({ qty }) => qty)).toEqual([7, 10, 0, 7, 3])
  // A colleague has counted the same pieces.
  expect(await submit({ ...trousers, qty: 9 })).toMatchObject({
    isSuccess: false,
    result: expect.stringContaining('剩余数量'),
  })
  expect(await submit()).toMatchObject({ isSuccess: false })
  expect(await submit(cream)).toMatchObject({ isSuccess: true })
  expect(lying(21, trousers)).toBe(before + 9)
  socket.close()
  http.close()
})

test('goods without batches on their bill are booked in the batches that were scanned', async () => {
  const { world } = server.sandbox!
  const bill = billsOf(world, arrival).at(-1)!
  const creams = bill.lines.filter(({ batchNo }) => batchNo)
  bill.lines = [{ ...creams[0], batchNo: '', qty: 5 }]
  const submit = (...batches: [string, number][]) =>
    clerk('scm:ScmArrivalOrderManager/CreateByScan', {
      arrivalOrderId: bill.id,
      detail: batches.map(([batchNo, qty]) => ({ skuId: creams[0].skuId, batchNo, qty, productUniqueCodes: [] })),
    })
  const before = billsOf(world, stockIn).length
  await submit([creams[0].batchNo, 2], ['B9', 4])
  await submit([creams[0].batchNo, 2], ['B9', 3])
  await vi.waitFor(() => expect(billsOf(world, stockIn)).toHaveLength(before + 1))
  expect(
    billsOf(world, stockIn)
      .at(-1)!
      .lines.map(({ batchNo, qty }) => [batchNo, qty]),
  ).toEqual([
    [creams[0].batchNo, 2],
    ['B9', 3],
  ])

  const note = billsOf(world, shipment).find(({ stockId }) => stockId === 21)!
  const [cream, other] = goods(world).batches.filter(({ stockId }) => stockId === 21)
  expect(cream.skuId).toBe(other.skuId)
  note.lines.push({ ...note.lines[0], seq: 99, skuId: cream.skuId, batchNo: '', [shipment.lines.qty]: 3 })
  await clerk('sale:SaleDn2/CreateAppInvDo', {
    dnId: note.id,
    invDoDtlReview: [
      { skuId: cream.skuId, batchNo: cream.batchNo, qty: 1 },
      { skuId: cream.skuId, batchNo: other.batchNo, qty: 2 },
    ],
  })
  const sent = billsOf(world, outbound).at(-1)!.lines
  expect(sent.map((line) => [line.batchNo, line[outbound.lines.qty]])).toEqual([
    [cream.batchNo, 1],
    [other.batchNo, 2],
  ])
})

test('a return to a supplier can be booked only once', async () => {
  const service = 'scm:ScmReturnOrderManager'
  const [bill] = rowsOf(
    await clerk(`${service}/QueryDataFirstTimeCreateROByApp`, {
      businessStatus: [0],
      supplierId: [],
      stockId: [21],
      checkTimeStart: lastWeek,
      checkTimeEnd: today,
    }),
  )
  const lines: Row[] = rowsOf(
    await clerk(`${service}/QueryScanDtl`, { scmReturnOrderId: bill.id, skipCount: 0, maxResultCount: 300 }),
  )
  const before = lying(21, lines[0])
  const submit = () =>
    clerk(`${service}/CreateByScan`, {
      returnOrderId: bill.id,
      isScanCode: true,
      remark: '',
      billStatus: 4,
      detail: lines,
    })
  expect(await submit()).toMatchObject({ isSuccess: true })
  expect(await submit()).toMatchObject({ isSuccess: false })
  expect(lying(21, lines[0])).toBe(before - lines[0].qty)
})

test('a shipment is picked by one clerk and reviewed by another, and unreviewed pieces stay open', async () => {
  const service = 'sale:SaleDn2'
  const reviewer = await signIn(server, 'chain')
  const ofPicker = {
    billCode: '',
    businessStatus: 1,
    outStockId: 20,
    customerId: 0,
    startCheckTime: lastWeek,
    endCheckTime: today,
    pickId: 101,
    skipCount: 0,
    maxResultCount: 50,
  }
  const ofReviewer = { ...ofPicker, pickId: undefined, reviewId: 106, isReviewer: true }
  const listed = async (ask: Ask, query: object) =>
    rowsOf(await ask(`${service}/GetDnAppList`, query)).map(({ dnId }: { dnId: number }) => dnId)
  const [dnId] = await listed(office, ofPicker)
  const read = async (more = {}): Promise<(Row & { pickQty: number })[]> =>
    rowsOf(await office(`${service}/QueryScanDtl`, { dnIds: [dnId], skipCount: 0, maxResultCount: 300, ...more }))
  const [shirt, , ring] = await read()
  const submit = (ask: Ask, method: string, ...invDoDtlReview: object[]) =>
    ask(`${service}/${method}`, { dnId, stockId: 20, islReview: method.endsWith('Review'), invDoDtlReview })

  await office(`${service}/Occupy`, { dnId, pickId: 101, picker: '张文' })
  expect(await reviewer(`${service}/GetOccupancy`, { dnId })).toMatchObject({ pickId: 101 })
  expect(await reviewer(`${service}/Occupy`, { dnId, pickId: 106, picker: '周岚' })).toHaveProperty('refused')
  expect(await submit(office, 'CreateAppPick', { ...shirt, qty: 5 })).toHaveProperty('refused')
  const before = lying(20, shirt)
  const itsRing = { ...ring, invDoReviewUniqueDto: [{ productUniqueCode: `${ring.barCode}000004` }] }
  await submit(office, 'CreateAppPick', { ...shirt, qty: 3 }, itsRing)
  expect(await listed(office, ofPicker)).not.toContain(dnId)
  expect(await listed(reviewer, ofReviewer)).toContain(dnId)
  expect(lying(20, shirt)).toBe(before)
  expect(await submit(office, 'CreateAppPick', { ...shirt, qty: 1 })).toHaveProperty('refused')

  expect((await read({ isReviewer: true })).map(({ qty, pickQty }) => [qty, pickQty])).toEqual([
    [4, 3],
    [3, 0],
    [1, 1],
    [2, 0],
    [3, 0],
  ])
  expect(await submit(reviewer, 'CreateAppInvDoReview', { ...shirt, qty: 4 })).toHaveProperty('refused')
  expect(await submit(reviewer, 'CreateAppInvDoReview', { ...shirt, qty: 2 }, itsRing)).toMatchObject({
    billCode: expect.stringMatching(/^XC/),
  })
  expect(lying(20, shirt)).toBe(before - 2)
  expect((await read()).map(({ qty }) => qty)).toEqual([2, 3, 0, 2, 3])
  // Without a review the goods leave at once.
  expect(await submit(reviewer, 'CreateAppInvDo', { ...shirt, qty: 2 })).toHaveProperty('billCode')
  expect(lying(20, shirt)).toBe(before - 4)
})

test('goods that a customer returns come into the warehouse that counted them, and only once', async () => {
  const [{ rtoId, billNo }] = rowsOf(
    await clerk('sale:SaleRto2/GetRtoAppList', {
      businessStatus: 1,
      outStockId: 21,
      startCheckTime: lastWeek,
      endCheckTime: today,
      pickId: 102,
    }),
  )
  const [line]: Row[] = rowsOf(
    await clerk('sale:SaleRto2/QueryScanDtl', { rtoIds: [rtoId], skipCount: 0, maxResultCount: 300 }),
  )
  const before = lying(21, line)
  const submit = () =>
    clerk('sale:SaleRto2/CreateByScan', {
      islReview: false,
      rtoId,
      sbillNo: billNo,
      stockId: 21,
      detail: [{ ...line, invUniqueDto: [] }],
    })
  expect(await submit()).toMatchObject({ billCode: expect.stringMatching(/^XR/) })
  expect(await submit()).toHaveProperty('refused')
  expect(lying(21, line)).toBe(before + line.qty)
})
