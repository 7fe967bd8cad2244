import { beforeEach, expect, test } from 'vitest'
import { createServer } from '../../app'
import { billsOf } from '../engine/bills'
import { parameters } from '../engine/parameters'
import { stock } from '../engine/stock'
import { signIn, type Ask } from '../testing'
import { goods } from '../world/goods'
import { outbound } from './kinds'

let office: (path: string, body?: object) => ReturnType<Ask>
let server: ReturnType<typeof createServer>

beforeEach(async () => {
  server = createServer({})
  const ask = await signIn(server, 'office')
  office = (path, body) => ask(`${path.startsWith('Inv') ? 'invenhub' : 'sale'}:${path}`, body)
})

const world = () => server.sandbox!.world
const sku = (article: number) => goods(world()).skus[article]
const lying = (article: number) => stock(world()).qty(20, sku(article).skuId)
const audit = async (service: string, id: number) => {
  await office(`${service}/Send`, { ids: [id] })
  expect(await office(`${service}/Audit`, { ids: [id] })).toMatchObject([{ status: 4 }])
}
const price = { orgTaxPrice: 100, orgTaxSettlementPrice: 90, orgSettlementPrice: 79.65, discount: 0.9, taxRate: 13 }
const header = {
  saleOuId: 3,
  stockOuId: 3,
  stockId: 20,
  customerId: 521,
  saleTypeId: 1,
  currencyId: 2,
  exrateValue: 7.1,
  exrateModeId: 1,
  amountComputationModeId: 1,
}
const line = (article: number, qty: number) => ({ ...price, skuId: sku(article).skuId, qty })
const newOrder = async (...lines: object[]): Promise<number> => {
  const { id } = await office('SaleSo/Create', { ...header, saleSoDtls: lines, consignee: { consignee: 'Ann' } })
  await audit('SaleSo', id)
  return id
}
const linesOf = async (path: string, body: object) => (await office(path, body)).pagedResultDtoList.items

test('a wholesale order is shipped only once, also in parts, and shipped pieces can be returned', async () => {
  const before = lying(0)
  const order = await newOrder(line(0, 10), line(3, 2))
  const { id: shipment } = await office('SaleSo/Circulation', { id: order })
  // A lost answer or a second tap makes no second shipment.
  expect(await office('SaleSo/Circulation', { id: order })).toHaveProperty('refused')
  const [first] = await linesOf('SaleDn/GetSaleDnDtlList', { dnId: shipment })
  expect(first).toMatchObject({
    deliveryQty: 10,
    qty: 10,
    orgTaxSettlementAmount: 900,
    taxSettlementAmount: 6390,
    orgTaxAmount: 103.54,
  })
  expect(await office('SaleDn/Get', { id: shipment })).toMatchObject({
    saleDnDelivery: { contactPerson: 'Ann' },
    orgTaxSettlementAmount: 1080,
  })

  expect(
    await office('SaleDn/Update', { id: shipment, ...header, saleDnDtls: [{ ...first, deliveryQty: 11 }] }),
  ).toHaveProperty('refused')
  await audit('SaleDn', shipment)
  const { id: outbound } = await office('SaleDn/Circulation', { id: shipment })
  const [leaving] = await linesOf('InvDoManagement/GetSaleDnDtlList', { doId: outbound })
  await office('InvDoManagement/Update', { id: outbound, ...header, invDoDtls: [{ ...leaving, outQty: 8 }] })
  await audit('InvDoManagement', outbound)
  expect(lying(0)).toBe(before - 8)
  expect(await linesOf('SaleDn/GetSaleDnDtlList', { dnId: shipment })).toMatchObject([
    { canDeliveryQty: 2 },
    { canDeliveryQty: 0 },
  ])
  expect(
    await office('SaleSo/GetJoinInvDo', { billCode: (await office('SaleSo/Get', { id: order })).billCode }),
  ).toEqual([outbound])
  expect(await office('SaleDn/AntiAudit', { ids: [shipment] })).toHaveProperty('refused')

  const { id: back } = await office('SaleRto/CirculationSaleRto?saleSoId=' + order)
  const [returned] = await linesOf('SaleRto/GetSaleRtoDtlList', { rtoId: back })
  expect(returned).toMatchObject({ qty: 8 })
  const give = (orgTaxSettlementAmount: number) =>
    office('SaleRto/Update', {
      id: back,
      ...header,
      saleRtoDtls: [{ ...returned, qty: 3, orgTaxSettlementAmount }],
    })
  // Nobody gets more back than was paid.
  expect(await give(300)).toHaveProperty('refused')
  expect(await give(270)).toEqual({ id: back, billCode: expect.any(String) })
  await audit('SaleRto', back)
  const { id: inbound } = await office('SaleRto/Circulation', { id: back })
  await audit('InvRtoInboundManagement', inbound)
  expect(lying(0)).toBe(before - 5)
  expect(await office('InvDoManagement/AntiAudit', { ids: [outbound] })).toMatchObject({
    refused: '商品已退货，不能反审核',
  })
})

test("customers can't set their own prices, and keep a discount that the office has agreed on", async () => {
  const customer = await signIn(server, 'customer')
  const [{ contactId }] = world().accounts.find(({ userCode }) => userCode === 'customer')!.userContacts
  const terms = {
    ...header,
    customerId: contactId,
    currencyId: 1,
    exrateValue: 1,
    priceModeId: 11,
    amountComputationModeId: 0,
  }
  const cheap = { ...line(0, 2), discount: 0.1, orgTaxSettlementPrice: 1, orgTaxSettlementAmount: 2 }
  const { id } = await customer('sale:SaleSo/Create', { ...terms, saleSoDtls: [cheap] })
  const read = async () => (await linesOf('SaleSo/GetSaleSoDtlList', { soId: id }))[0]
  const saved = await read()
  expect(saved).toMatchObject({ discount: 1, orgTaxSettlementAmount: 2 * saved.orgTaxPrice })
  expect(saved.orgTaxPrice).toBeGreaterThan(10)

  const agreed = {
    discount: 0.5,
    orgTaxSettlementPrice: saved.orgTaxPrice / 2,
    orgTaxSettlementAmount: saved.orgTaxPrice,
  }
  await office('SaleSo/Update', { id, ...terms, saleSoDtls: [{ ...saved, ...agreed }] })
  await customer('sale:SaleSo/Update', { id, ...terms, saleSoDtls: [{ ...cheap, id: saved.id, qty: 4 }] })
  expect(await read()).toMatchObject({ discount: 0.5, qty: 4, orgTaxSettlementAmount: 2 * saved.orgTaxPrice })
})

test("an order without a warehouse can't leave until a warehouse is chosen", async () => {
  const { id } = await office('SaleSo/Create', { ...header, stockId: 0, saleSoDtls: [line(0, 1)] })
  await audit('SaleSo', id)
  const sent = await office('SaleSo/Circulation', { id })
  await audit('SaleDn', sent.id)
  const leaving = await office('SaleDn/Circulation', { id: sent.id })
  expect(await office('InvDoManagement/Send', { ids: [leaving.id] })).toEqual({ refused: '请选择仓库' })
  await office('InvDoManagement/Update', { id: leaving.id, stockId: 20 })
  await audit('InvDoManagement', leaving.id)
})

test('a line is shipped at its agreed total amount, not at price times quantity', async () => {
  const terms = { ...header, amountComputationModeId: 2, currencyId: 1, exrateValue: 1 }
  const agreed = { ...line(0, 7), orgTaxSettlementPrice: 14.29, orgTaxSettlementAmount: 100 }
  const { id } = await office('SaleSo/Create', { ...terms, saleSoDtls: [agreed] })
  await audit('SaleSo', id)
  const made = await office('SaleSo/Circulation', { id })
  expect(await linesOf('SaleDn/GetSaleDnDtlList', { dnId: made.id })).toMatchObject([
    { deliveryQty: 7, orgTaxSettlementAmount: 100 },
  ])
})

test("pieces of an order that aren't shipped can be cancelled, also in several steps", async () => {
  const order = await newOrder(line(0, 10))
  const [ordered] = (await office('SaleSoChange/GetSourceDtlList', { saleOuId: [3], customerId: [521] })).items
  expect(ordered).toMatchObject({ surplusQty: 10, cancelQty: 0 })
  const change = (...pieces: number[]) =>
    office('SaleSoChange/Create', {
      ...header,
      changeFieldId: 1,
      saleSoChangeDtls: pieces.map((changeFieldValue) => ({
        ...ordered,
        id: 0,
        soDtlId: ordered.id,
        changeFieldValue,
      })),
    })
  expect(await change(11)).toHaveProperty('refused')
  expect(await change(6, 6)).toHaveProperty('refused')
  await office('SaleSo/AntiAudit', { ids: [order] })
  expect(await change(1)).toHaveProperty('refused')
  await audit('SaleSo', order)
  for (const [pieces, left] of [
    [4, 6],
    [1, 5],
  ]) {
    const { id } = await change(pieces)
    await audit('SaleSoChange', id)
    expect(await linesOf('SaleSo/GetSaleSoDtlList', { soId: order })).toMatchObject([{ surplusQty: left }])
  }
  // The order can't be reversed, because saving it again would lose these cancellations.
  expect(await office('SaleSo/AntiAudit', { ids: [order] })).toHaveProperty('refused')
  const { id: shipment } = await office('SaleSo/Circulation', { id: order })
  expect(await linesOf('SaleDn/GetSaleDnDtlList', { dnId: shipment })).toMatchObject([{ deliveryQty: 5 }])
  expect(await change(1)).toHaveProperty('refused')
})

test("orders in two currencies can't share a shipment, and a single line can be shipped alone", async () => {
  const [one, other] = [
    await newOrder(line(0, 1), line(1, 1)),
    await office('SaleSo/Create', { ...header, currencyId: 1, exrateValue: 1, saleSoDtls: [line(0, 1)] }),
  ]
  await audit('SaleSo', other.id)
  expect((await office('SaleDn/CreateBySelect', { saleSoIds: [one, other.id], saleSoDtlIds: [] })).refused).toContain(
    '货币',
  )
  const [first] = await linesOf('SaleSo/GetSaleSoDtlList', { soId: one })
  const { id } = await office('SaleDn/CreateBySelect', { saleSoIds: [], saleSoDtlIds: [first.id] })
  expect(await linesOf('SaleDn/GetSaleDnDtlList', { dnId: id })).toMatchObject([{ skuId: first.skuId, deliveryQty: 1 }])
})

test('a stock check names the short line, and counts the pieces that the bill has already', async () => {
  const there = lying(1)
  const { id } = await office('SaleSo/Create', { ...header, saleSoDtls: [line(1, there), line(0, 1)] })
  const ask = (more: object) =>
    office('InvDoManagement/CheckStock', {
      id,
      billType: 1,
      stockId: 20,
      createProducts: [],
      editProducts: [],
      delProducts: [],
      ...more,
    })
  expect(await ask({})).toEqual([])
  const [saved] = await linesOf('SaleSo/GetSaleSoDtlList', { soId: id })
  expect(await ask({ editProducts: [{ skuId: sku(1).skuId, batchNo: '', qty: there + 2 }] })).toMatchObject([
    { id: saved.id, invQty: there, differenceQty: 2 },
  ])
  expect(await ask({ createProducts: [{ skuId: sku(1).skuId, batchNo: '', qty: 1 }] })).toMatchObject([
    { id: 0, invQty: 0, differenceQty: 1 },
  ])
})

test('an order holds its goods until they are shipped or cancelled, when Sale0002 is on', async () => {
  parameters(world()).Sale0002 = '1'
  const there = lying(3)
  const free = async () => {
    const asked = { id: 0, billType: 1, stockId: 20, createProducts: [{ skuId: sku(3).skuId, qty: there + 1 }] }
    return (await office('InvDoManagement/CheckStock', asked))[0].invQty
  }
  const before = await free()
  const order = await newOrder(line(3, 5))
  expect(await free()).toBe(before - 5)

  const [ordered] = (await office('SaleSoChange/GetSourceDtlList', { saleOuId: [3], customerId: [521] })).items
  const { id } = await office('SaleSoChange/Create', {
    ...header,
    changeFieldId: 1,
    saleSoChangeDtls: [{ ...ordered, id: 0, soDtlId: ordered.id, changeFieldValue: 2 }],
  })
  await audit('SaleSoChange', id)
  expect(await free()).toBe(before - 3)

  const sent = await office('SaleSo/Circulation', { id: order })
  await audit('SaleDn', sent.id)
  await audit('InvDoManagement', (await office('SaleDn/Circulation', { id: sent.id })).id)
  expect([lying(3), await free()]).toEqual([there - 3, before - 3])
})

test('a return of two orders shows how many pieces of each can be returned', async () => {
  const orders = [await newOrder(line(0, 4)), await newOrder(line(0, 3))]
  for (const id of orders) {
    const sent = await office('SaleSo/Circulation', { id })
    await audit('SaleDn', sent.id)
    const gone = await office('SaleDn/Circulation', { id: sent.id })
    await audit('InvDoManagement', gone.id)
  }
  const { id } = await office('SaleRto/CreateBySelect', { saleSoIds: orders, saleSoDtlIds: [] })
  expect(await linesOf('SaleRto/GetSaleRtoDtlList', { rtoId: id })).toMatchObject([
    { qty: 4, canDeliveryQty: 4 },
    { qty: 3, canDeliveryQty: 3 },
  ])
})

test("a shop can't ship wholesale goods from another warehouse, whatever bill it starts from", async () => {
  const store = await signIn(server, 'manager')
  const order = await store('sale:SaleSo/Create', {
    ...header,
    saleSoDtls: [line(0, 2)],
    consignee: { consignee: 'Ann' },
  })
  await audit('SaleSo', order.id)
  const { id } = await store('sale:SaleSo/Circulation', { id: order.id })
  await audit('SaleDn', id)
  expect(await store('invenhub:InvDoManagement/CreateBySelect', { saleDnIds: [id], saleDnDtlIds: [] })).toEqual({
    refused: '您没有该仓库的权限',
  })
  const gone = await office('SaleDn/Circulation', { id })
  expect(await store('invenhub:InvDoManagement/Send', { ids: [gone.id] })).toHaveProperty('refused')
})

test("customers and shops can't ship or cancel another's order by entering its number", async () => {
  const id = await newOrder(line(0, 4))
  const { billCode } = await office('SaleSo/Get', { id })
  const [{ id: soDtlId, seq }] = await linesOf('SaleSo/GetSaleSoDtlList', { soId: id })
  const [customer, shop] = [await signIn(server, 'customer'), await signIn(server, 'manager')]
  const taken = { ...line(0, 4), deliveryQty: 4, sbillNo: billCode, sbillSeq: seq }
  const cancelled = { ...line(0, 4), soDtlId, sBillCode: billCode, changeFieldValue: '4' }
  for (const [who, customerId] of [
    [customer, 501],
    [shop, 521],
  ] as const) {
    const own = { ...header, customerId }
    expect(await who('sale:SaleDn/Create', { ...own, saleDnDtls: [taken] })).toEqual({ refused: '来源单不存在' })
    expect(await who('sale:SaleSoChange/Create', { ...own, changeFieldId: 1, saleSoChangeDtls: [cancelled] })).toEqual({
      refused: '来源订单明细不存在',
    })
  }
})

test("a user who names another user in a request can't read or change that user's customers", async () => {
  const [buyer, manager] = [await signIn(server, 'office'), await signIn(server, 'manager')]
  const own = async (as: typeof buyer) =>
    (await as('extend/basicdata:user/contacts/list/find/userContacts', { userId: 101 })).data.userCustomerDtos.map(
      ({ customerId, defaultCustomer }: Record<string, unknown>) => [customerId, defaultCustomer],
    )
  const before = await own(buyer)
  await manager('extend/basicdata:user/contacts/list/update/user/default/contacts', {
    userId: 101,
    customerId: 501,
    default: true,
  })
  expect([await own(manager), await own(buyer)]).toEqual([[], before])
  expect((await manager('extend/basicdata:binding/find/users', { customerId: 521 })).data).toEqual([])
})

test('a bill that goes out finds the batches of its warehouse', async () => {
  const [{ skuId, stockId, batchNo }] = goods(world()).batches
  const [{ id: billId }] = billsOf(world(), outbound)
  const asked = { skuId, stockId, billType: 4, billId, maxResultCount: 99 }
  expect((await office('InvBatchExpirationManagement/PagingBatchForComponent', asked)).items).toContainEqual(
    expect.objectContaining({ batchNo, nowQty: 0 }),
  )
})

test('a customer can return a piece with a unique code only if it was shipped to them', async () => {
  const pieces = goods(world()).uniqueCodes.filter(({ stockId }) => stockId === 20)
  const [sold, kept] = pieces.filter(({ skuId }) => skuId === pieces[0].skuId)
  const terms = { ...header, currencyId: 1, exrateValue: 1 }
  const bring = async (service: string, lines: string, qty: string, codes: string, piece: typeof sold) => {
    const { id } = await office(`${service}/Create`, {
      ...terms,
      [lines]: [{ ...price, skuId: piece.skuId, [qty]: 1 }],
      [codes]: [piece],
    })
    return id as number
  }
  await audit('InvDoManagement', await bring('InvDoManagement', 'invDoDtls', 'outQty', 'invDoUniques', sold))
  const back = (piece: typeof sold) =>
    bring('InvRtoInboundManagement', 'invRtoInboundDtls', 'qty', 'invRtoInboundUniques', piece)
  expect(await office('InvRtoInboundManagement/Send', { ids: [await back(kept)] })).toEqual({
    refused: `唯一码 ${kept.productUniqueCode} 不在该客户处，不能退货`,
  })
  await audit('InvRtoInboundManagement', await back(sold))
})

test('goods that are sold by the carton leave the warehouse by the piece', async () => {
  const { skus, batches } = goods(world())
  const spray = skus.find(({ productName }) => productName === '防水喷雾')!
  const { batchNo } = batches.find(({ skuId, stockId }) => skuId === spray.skuId && stockId === 20)!
  const pieces = () => stock(world()).qty(20, spray.skuId, { batchNo })
  const missing = 65 - pieces()
  stock(world()).apply([{ stockId: 20, skuId: spray.skuId, batchNo, qty: missing, codes: [] }], { mayBeShort: true })

  const cartons = (qty: number) => ({
    ...price,
    skuId: spray.skuId,
    batchNo,
    qty,
    unitId: 6,
    unitName: '箱',
    factor: 20,
  })
  const wanted = { billType: 1, stockId: 20, createProducts: [{ skuId: spray.skuId, batchNo, qty: 4 }] }
  expect(await office('InvDoManagement/CheckStock', wanted)).toMatchObject([{ invQty: 3, differenceQty: 1 }])
  const order = await newOrder(cartons(3))
  const { id: sent } = await office('SaleSo/Circulation', { id: order })
  await audit('SaleDn', sent)
  const { id: leaving } = await office('SaleDn/Circulation', { id: sent })
  expect(await linesOf('InvDoManagement/GetSaleDnDtlList', { doId: leaving })).toMatchObject([
    { unitName: '箱', outQty: 3 },
  ])
  await audit('InvDoManagement', leaving)
  expect(pieces()).toBe(5)
})
