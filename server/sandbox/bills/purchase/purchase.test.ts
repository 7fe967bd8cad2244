import { beforeEach, expect, test } from 'vitest'
import { createServer } from '../../../app'
import { billsOf } from '../../engine/bills'
import { parameters } from '../../engine/parameters'
import { stock } from '../../engine/stock'
import { signIn, type Ask } from '../../testing'
import { goods } from '../../world/goods'
import { purchaseOrder } from './kinds'

let office: Ask
let server: ReturnType<typeof createServer>

beforeEach(async () => {
  server = createServer({})
  office = await signIn(server, 'office')
})

const [order, arrival, stockIn] = ['scm:ScmPoManager', 'scm:ScmArrivalOrderManager', 'invenhub:InvPurchaseInManagement']
const [returnOrder, returnOut] = ['scm:ScmReturnOrderManager', 'invenhub:InvPurchaseReturnOutManagement']
const idKeys = {
  [order]: 'scmPoId',
  [arrival]: 'scmArrivalOrderId',
  [stockIn]: 'invPurchaseOrderId',
  [returnOrder]: 'scmReturnId',
  [returnOut]: 'purchaseReturnOutId',
}
const review = async (service: string, id: number, more: object = {}) => {
  const [sent] = await office(`${service}/Send`, { ids: [id], ...more })
  return sent.isSuccess ? (await office(`${service}/Audit`, { ids: [id] }))[0] : sent
}
const linesOf = async (service: string, id: number): Promise<{ id: number; settlementPrice: number }[]> => {
  const { items } = await office(`${service}/GetListByApp`, { [idKeys[service]]: id, maxResultCount: 50 })
  return items.flatMap((item: any) => item.productDtl.flatMap((product: any) => product.skuDtl)) // eslint-disable-line @typescript-eslint/no-explicit-any -- answers are read field by field
}

/** Counts so many pieces of the only article of an arrival. */
async function count(id: number, qty: number) {
  const [line] = await linesOf(arrival, id)
  await office(`${arrival}/UpdateByApp?arrivalOrderId=${id}`, [{ id: line.id, qty }] as object)
}

test('arrivals and receipts of a purchase order never take more pieces than are still open', async () => {
  const { skuId } = goods(server.sandbox!.world).skus[0]
  const lying = () => stock(server.sandbox!.world).qty(20, skuId)
  const before = lying()
  const { id } = await office(`${order}/Create`, {
    supplierId: 601,
    stockId: 20,
    purchaseOuId: 3,
    currencyId: 1,
    exrateValue: 1,
    amountComputationModeId: 1,
  })
  await office(`${order}/CreateOrUpdateByApp`, { scmPoId: id, detail: [{ id: 0, skuId, qty: 10 }], isCreateQty: false })
  expect(await office(`${order}/Circulation`, { id })).toMatchObject({ isSuccess: false })
  await review(order, id)

  // Two lorries are counted at the same time, so each arrival begins with everything that is still open.
  const [first, second] = [
    await office(`${order}/Circulation`, { id }),
    await office(`${arrival}/CreateByScmPo`, { scmPoIds: [id] }),
  ]
  const scanned = (qty: number) => ({ detail: [{ skuId, qty, discount: 1 }], isScanCode: true })
  await count(first.id, 6)
  await count(second.id, 5)
  expect(await review(arrival, first.id)).toMatchObject({
    checkArrivalQtyValidityOutPuts: [{ arrivalQty: 6, availableQty: 5 }],
  })
  const [line] = await linesOf(arrival, first.id)
  // Removed by mistake, the goods can be taken from the order again.
  await office(`${arrival}/Update`, { id: first.id, scmArrivalOrderDtlDeleteList: [line.id] })
  expect(await linesOf(arrival, first.id)).toEqual([])
  await office(`${arrival}/CreateDtlByScmPo`, { id: first.id, scmPoIds: [id] })
  await count(first.id, 5)
  expect([(await review(arrival, first.id)).isSuccess, (await review(arrival, second.id)).isSuccess]).toEqual([
    true,
    true,
  ])
  expect(await office(`${order}/Circulation`, { id })).toMatchObject({
    isSuccess: false,
    result: expect.stringContaining('没有剩余数量'),
  })

  const made = await office(`${stockIn}/CreateByScmArrivalByApp`, { scmArrivalIds: [first.id] })
  // The supplier stays the one from whom the goods were ordered.
  expect(await office(`${stockIn}/UpdateNew`, { id: made.id, supplierId: 602 })).toMatchObject({
    result: '单据已有明细，不能更换供应商',
  })
  expect(await office(`${stockIn}/CreateOrUpdateByApp`, { invPurchaseId: made.id, ...scanned(7) })).toMatchObject({
    isSuccess: false,
    checkInQtyValidityOutPuts: [{ inQty: 7, okInQty: 5, difference: 2 }],
  })
  await office(`${stockIn}/CreateOrUpdateByApp`, { invPurchaseId: made.id, ...scanned(4) })
  expect(await review(stockIn, made.id)).toMatchObject({ isSuccess: true })
  expect(lying()).toBe(before + 4)
  // Only the fifth piece is still open.
  expect(await office(`${stockIn}/CreateByScmArrivalByApp`, { scmArrivalIds: [first.id] })).toMatchObject({
    isSuccess: true,
  })
})

test("a purchase order gets the supplier's prices, and a price of 0 must be confirmed", async () => {
  const { skus } = goods(server.sandbox!.world)
  const free = skus.find((sku) => sku.productName === '棒球帽')!
  const { id } = await office(`${order}/Create`, {
    supplierId: 601,
    purchaseOuId: 3,
    currencyId: 1,
    exrateValue: 1,
    amountComputationModeId: 1,
  })
  const row = { id: 0, skuId: skus[0].skuId, qty: 10 }
  const preview = async (change: object) =>
    (await office(`${order}/PreModSupDisByApp`, { id, skuIds: [row.skuId], dtlUpdateList: [{ ...row, ...change }] }))
      .dtlUpdateList[0]
  expect(await preview({})).toMatchObject({ discount: 1, settlementPrice: 52, settlementAmount: 520 })
  expect(await preview({ settlementPrice: '39' })).toMatchObject({ discount: 0.75, settlementAmount: 390 })
  await office(`${order}/CreateOrUpdateByApp`, { scmPoId: id, detail: [row, { ...row, skuId: free.skuId }] })
  const header = { id, supplierId: 601, purchaseOuId: 3, currencyId: 1, exrateValue: 1, amountComputationModeId: 1 }
  for (const other of [{ currencyId: 2, exrateValue: 7.1 }, { supplierId: 603 }])
    expect(await office(`${order}/Update`, { ...header, ...other })).toHaveProperty('refused')
  expect(await review(order, id)).toMatchObject({
    checkBillPriceOutputs: [{ barCode: free.barcode, orgTaxSettlementPrice: 0 }],
  })
  expect(await review(order, id, { isUserMakeSurePrice: true })).toMatchObject({ isSuccess: true })
})

test('goods of two purchase orders go back in one return, up to the quantity in stock', async () => {
  const { world } = server.sandbox!
  const { skuId, barcode } = goods(world).skus[0]
  const terms = {
    supplierId: 601,
    stockId: 20,
    purchaseOuId: 3,
    currencyId: 1,
    exrateValue: 1,
    amountComputationModeId: 1,
  }
  const orders: number[] = []
  const receipts: number[] = []
  for (const [qty, settlementPrice] of [
    [6, 50],
    [4, 45],
  ]) {
    const { id } = await office(`${order}/Create`, terms)
    await office(`${order}/CreateOrUpdateByApp`, { scmPoId: id, detail: [{ id: 0, skuId, qty, settlementPrice }] })
    await review(order, id)
    expect(await office(`${returnOrder}/CreateByScmPo`, { scmPoIds: [id] })).toMatchObject({
      refused: expect.stringContaining('没有剩余数量'),
    })
    const arrived = await office(`${order}/Circulation`, { id })
    await count(arrived.id, qty)
    await review(arrival, arrived.id)
    const made = await office(`${stockIn}/CreateByScmArrivalByApp`, { scmArrivalIds: [arrived.id] })
    await office(`${stockIn}/CreateOrUpdateByApp`, {
      invPurchaseId: made.id,
      detail: [{ skuId, qty, discount: 1 }],
      isScanCode: true,
    })
    await review(stockIn, made.id)
    orders.push(id)
    receipts.push(made.id)
  }

  const { id } = await office(`${returnOrder}/CreateByScmPo`, { scmPoIds: orders })
  const lines = await linesOf(returnOrder, id)
  expect(lines.map((line) => line.settlementPrice)).toEqual([50, 45])
  await office(`${returnOrder}/CreateOrUpdateByApp`, {
    scmReturnId: id,
    detail: lines.map((line, index) => ({ ...line, qty: [6, 4][index] })),
  })
  expect(await review(returnOrder, id, { isUserMakeSurePrice: true })).toMatchObject({ isSuccess: true })

  const out = await office(`${returnOut}/CreateByScmReturnOrderByApp`, { scmReturnOrderIds: [id] })
  const takeOut = (qty: number) =>
    office(`${returnOut}/CreateOrUpdateByApp`, {
      invPurchaseId: out.id,
      detail: [{ skuId, qty, discount: 1 }],
      isScanCode: true,
    })
  expect(await takeOut(11)).toMatchObject({ isSuccess: false, checkReturnQtyValidityOutPuts: [{ difference: 1 }] })
  // Meanwhile somebody else takes all but nine.
  const lying = stock(world).qty(20, skuId)
  stock(world).apply([{ stockId: 20, skuId, batchNo: '', qty: 9 - lying, codes: [] }])
  expect(await takeOut(10)).toMatchObject({
    isSuccess: false,
    checkStockOutputs: [{ barCode: barcode, qty: 10, invQty: 9 }],
  })
  await takeOut(9)
  expect(await review(returnOut, out.id, { isUserMakeSurePrice: true })).toMatchObject({ isSuccess: true })
  expect(stock(world).qty(20, skuId)).toBe(0)

  // Goods that were returned must stay received, however many others are in stock.
  stock(world).apply([{ stockId: 20, skuId, batchNo: '', qty: 50, codes: [] }])
  expect(await office(`${stockIn}/AntiAudit`, { ids: receipts })).toMatchObject([
    { isSuccess: false, result: '商品已退货，不能反审核' },
    { isSuccess: false },
  ])
  expect(stock(world).qty(20, skuId)).toBe(50)
})

test('a piece with a unique code comes into stock only once, and only with its code', async () => {
  const { skuId, barcode } = goods(server.sandbox!.world).skus.find((sku) => sku.uniqueMgt)!
  const receive = async () => {
    const { id } = await office(`${order}/Create`, {
      supplierId: 601,
      stockId: 20,
      purchaseOuId: 3,
      currencyId: 1,
      exrateValue: 1,
      amountComputationModeId: 1,
    })
    await office(`${order}/CreateOrUpdateByApp`, { scmPoId: id, detail: [{ id: 0, skuId, qty: 3 }] })
    await review(order, id)
    const arrived = await office(`${order}/Circulation`, { id })
    await office(`${arrival}/SetQtyFromSourceBillDtl`, { id: arrived.id })
    await review(arrival, arrived.id)
    return (await office(`${stockIn}/CreateByScmArrivalByApp`, { scmArrivalIds: [arrived.id] })).id
  }
  const scan = (invPurchaseId: number, ...productUniqueCodes: string[]) =>
    office(`${stockIn}/CreateOrUpdateByApp`, {
      invPurchaseId,
      isScanCode: true,
      detail: [{ skuId, qty: productUniqueCodes.length, discount: 1, productUniqueCodes }],
    })
  const qtys = async (id: number) =>
    (await linesOf(stockIn, id)).map((line) => (line as unknown as { qty: number }).qty)

  const [first, second] = [await receive(), await receive()]
  const [line] = await linesOf(stockIn, first)
  expect(
    await office(`${stockIn}/CreateOrUpdateByApp`, {
      invPurchaseId: first,
      isScanCode: false,
      detail: [{ ...line, qty: 2 }],
    }),
  ).toMatchObject({ isSuccess: false })
  await scan(first, `${barcode}000301`, `${barcode}000302`)
  await office(`${stockIn}/SetQtyFromSourceBillDtl`, { id: first })
  expect(await qtys(first)).toEqual([2])
  await scan(second, `${barcode}000301`)
  expect(await review(stockIn, first)).toMatchObject({ isSuccess: true })
  expect(await review(stockIn, second)).toMatchObject({
    isSuccess: false,
    result: `唯一码 ${barcode}000301 已在仓库中: 中心仓`,
  })
  await office(`${stockIn}/AntiSend`, { ids: [second] })
  await office(`${stockIn}/SetQtyZeroBillDtl`, { id: second })
  expect(await scan(second, `${barcode}000303`)).toMatchObject({ isSuccess: true })
  expect([
    await qtys(second),
    (await office(`${stockIn}/QueryUniqueDtlList`, { purchaseInId: second, conditionType: 1, condition: barcode }))
      .items,
  ]).toMatchObject([[1], [{ productUniqueCode: `${barcode}000303` }]])

  // A chain may work without unique codes. These goods are then treated like any others.
  parameters(server.sandbox!.world).Sys0025 = '0'
  const third = await receive()
  const [typed] = await linesOf(stockIn, third)
  const counted = { invPurchaseId: third, isScanCode: false, detail: [{ ...typed, qty: 2 }] }
  expect(await office(`${stockIn}/CreateOrUpdateByApp`, counted)).toMatchObject({ isSuccess: true })
  expect(await review(stockIn, third)).toMatchObject({ isSuccess: true })
})

test('the size grid adds up the pieces of all batches of a product', async () => {
  const { world } = server.sandbox!
  const { skuId, productCode } = goods(world).skus.find((sku) => sku.lotMgt)!
  const { id } = await office(`${order}/Create`, { supplierId: 601, purchaseOuId: 3, currencyId: 1, exrateValue: 1 })
  const detail = [{ skuId, qty: 4 }]
  await office(`${order}/CreateOrUpdateByApp`, { scmPoId: id, detail, isCreateQty: false })
  const bill = billsOf(world, purchaseOrder).find((other) => other.id === id)!
  bill.lines.push({ ...structuredClone(bill.lines[0]), id: 1, batchNo: 'B2', qty: 6 })
  const { sum, colorDetail } = await office(`${order}/GetByApp`, { scmPoId: id, productCode })
  expect([sum, colorDetail[0].sizeDetail[0].qty]).toEqual([10, 10])
})
