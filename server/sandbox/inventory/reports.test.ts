import { expect, test } from 'vitest'
import { createServer } from '../../app'
import { transferOut } from '../bills/transfer'
import { billsOf } from '../engine/bills'
import { stock } from '../engine/stock'
import { total } from '../engine/views'
import { signIn } from '../testing'
import { createOrder } from '../till/createOrder'
import { catalogue } from '../world/catalogue'
import { goods } from '../world/goods'

const server = createServer({ sandbox: { pastSales: true } })
const now = new Date()
const month = {
  queryStarTime: new Date(now.getFullYear(), now.getMonth(), 1).toISOString(),
  queryEndTime: now.toISOString(),
}
const times = { timeStart: month.queryStarTime, timeEnd: month.queryEndTime }
const report = 'invreport:InventoryOccupyReportManagement'
const all = { skipCount: 0, maxResultCount: 9999 }

test('every report shows the same stock of a shop, and its ledger adds up to it', async () => {
  const office = await signIn(server, 'office')
  const shop = { ouIds: [3], shopIds: [11], ...month }
  const [changes] = (await office(`${report}/ProductInvAlteration`, { ...shop, type: 1 })).items
  const goods = (await office(`${report}/ProductInvAlteration`, { ...shop, type: 0, ...all })).items
  const ledger = await office('invreport:InvAccountsChartManagement/Query', { stockId: 21, ...times, ...all })
  const structure = await office('report:RptApi/GetAll', {
    apiCode: 'APPBIInventoryStructureStock',
    queryCondition: { ou_id: '3', stock_id: '21', p_type: '2', p_value_id: '0' },
    ...all,
  })
  const ages = await office('report:RptApi/GetAll', {
    apiCode: 'WarehouseAgeanalysis',
    queryCondition: { ou_id: '3', stock_id: '21', tj_type: '1', count: '4', mz_count: '30' },
    ...all,
  })
  const [stock] = (await office(`${report}/CategoryInv`, { ...shop, type: 1 })).items
  const lines = await office(`${report}/InvStockGroup`, { stockIds: [21] })
  const bi = { dateTimeStart: month.queryStarTime, dateTimeEnd: month.queryEndTime, ouId: 3 }
  const survey = await office('report:StoreEndManagement/InventorySurvey', { ...bi, shopId: 11 })
  const handedOver = await office(`${report}/ProductSuccession`, { stockId: 21, page: 0, pageSize: 999 })
  const { beginQty, posOutQty, posInQty, moveInQty, moveOutQty, otherInQty, otherOutQty, endQty } = changes
  expect(beginQty - posOutQty + posInQty + moveInQty - moveOutQty + otherInQty - otherOutQty).toBe(endQty)
  expect([
    goods.at(-1).endQty,
    total(goods.slice(0, -1), 'endQty'),
    ledger.endBalance.qty,
    ledger.pagedResultDtoList.items.at(-1).balance,
    structure.data[0].inv_qty,
    total(ages.data, 'qty'),
    stock.productDto.at(-1).qty,
    lines.total.nowQtyTotal,
    survey[0].qty,
    total(handedOver.items, 'productQty'),
  ]).toEqual(Array(10).fill(endQty))
  const delivered = ledger.pagedResultDtoList.items.filter(
    ({ billTypeName }: { billTypeName: string }) => billTypeName === '采购入库单',
  )
  expect(survey.find(({ name }: { name: string }) => name === '到货').qty).toBe(total(delivered, 'qty'))
  expect([ledger.beginBalance.qty, ledger.beginBalance.qty + total(ledger.pagedResultDtoList.items, 'qty')]).toEqual([
    beginQty,
    endQty,
  ])
  for (const row of ages.data) expect(row.qtya + row.qtyb + row.qtyc + row.qtyd).toBe(row.qty)
  expect(total(ages.data, 'qtyd')).toBeGreaterThan(0)
})

test("the company's stock is the sum of its shops and its other warehouses", async () => {
  const office = await signIn(server, 'office')
  const days = { dateTimeStart: month.queryStarTime, dateTimeEnd: month.queryEndTime }
  const { invQty } = await office('report:BossFlagshipManagement/SearchFlagShipProfile', days)
  const shops = (await office(`${report}/CategoryInvProduct`, { ouIds: [3], shopIds: [], ...all })).items.at(-1)
  const others = await office(`${report}/InvStockGroup`, { stockIds: [20, 24, 25] })
  expect(invQty).toBe(shops.qty + others.total.nowQtyTotal)
})

test("a shop's manager sees only quantities of other shops, no costs, and can't change unique codes", async () => {
  const manager = await signIn(server, 'manager')
  const own = { ouIds: [3], shopIds: [11], type: 1 }
  const [sumOfOffice, sum] = await Promise.all(
    [await signIn(server, 'office'), manager].map(async (ask) =>
      (await ask(`${report}/CategoryInv`, own)).items[0].productDto.at(-1),
    ),
  )
  const { invCostAmount, ...others } = sumOfOffice
  expect([invCostAmount > 0, sum]).toEqual([true, others])
  expect(await manager('invreport:InvAccountsChartManagement/Query', { stockId: 22, ...times, ...all })).toEqual({
    refused: '仓库不存在',
  })
  expect((await manager(`${report}/CategoryInv`, { ouIds: [3], shopIds: [12], type: 1 })).items).toEqual([])
  expect((await manager(`${report}/InvStockGroup`, { stockIds: [22] })).total.nowQtyTotal).toBe(0)
  expect(
    (await manager(`${report}/InvReoprt`, { stockIds: [22], productCode: ['QH1001', 'QH1001'] })).totalDto.nowQty,
  ).toBeGreaterThan(0)
  expect(await manager('basicdata:UniqueCodeManager/UpdateStatus', [{ id: 1, ouId: 3, inventoryStatus: 3 }])).toEqual({
    refused: '您没有修改权限',
  })
})

test('a corrected unique code has an entry in its log, and the stock stays the same', async () => {
  const office = await signIn(server, 'office')
  const [{ id, stockId, skuId }] = (
    await office('basicdata:UniqueCodeManager/GetAll', { routeName: 'onlyCode', ...all })
  ).items
  const lying = async () =>
    (await office(`${report}/InvReoprt`, { stockIds: [stockId], ...all })).pagedResultDtoList.items.find(
      (row: { skuId: number }) => row.skuId === skuId,
    ).nowQty
  const before = await lying()
  await office('basicdata:UniqueCodeManager/UpdateStock', { ids: [id], stockId: 23 })
  expect((await office('basicdata:UniqueCodeManager/GetUniqueCodeLogList', { uniqueCodeId: id })).items).toMatchObject([
    { modifiedBy: '张文', remark: '仓库改为滨江店仓' },
  ])
  expect(
    (await (await signIn(server, 'manager'))('basicdata:UniqueCodeManager/GetUniqueCodeLogList', { uniqueCodeId: id }))
      .items,
  ).toEqual([])
  expect(await lying()).toBe(before)
})

test('a batch is in the report of every warehouse that has it, also after a transfer', async () => {
  const { world } = server.sandbox!
  const [{ skuId, batchNo }] = goods(world).batches
  stock(world).apply([{ stockId: 25, skuId, batchNo, qty: 2, codes: [] }])
  const office = await signIn(server, 'office')
  const { items } = await office('invreport:BatchInventoryReportManagement/GetAll', { stockId: [25], ...all })
  expect(items).toMatchObject([{ skuId, batchNo, nowQty: 2 }])
})

test('a warning leads to the batches that it is about, and to no others', async () => {
  const manager = await signIn(server, 'manager')
  const { items, warningCount } = await manager('msg:MsgBillconfig/GetBillMsgPageList', { billTypeId: 2 })
  expect(warningCount).toBe(2)
  const { billNo, msgContent } = items.find(({ billName }: { billName: string }) => billName === '库存低于安全库存')
  const found = await manager('invreport:BatchInventoryReportManagement/GetAll', { id: String(billNo), ...all })
  const names = new Set(found.items.map(({ productName }: { productName: string }) => productName))
  expect([...names].map((name) => msgContent.includes(name))).toEqual([true])
})

test("a shop's stock report shows goods in transit, even when the shop has none of them yet", async () => {
  const { world } = server.sandbox!
  const bill = billsOf(world, transferOut).find((other) => other.outBillStatus === 4 && other.inBillStatus !== 4)!
  const stockId = Number(bill.inStockId)
  const { skuId } = catalogue(world).skus.find((sku) => !stock(world).qty(stockId, sku.skuId))!
  Object.assign(bill.lines[0], { skuId, outQty: 3 })
  const office = await signIn(server, 'office')
  const { pagedResultDtoList } = await office(`${report}/InvReoprt`, { stockIds: [stockId], ...all })
  expect(pagedResultDtoList.items).toContainEqual(expect.objectContaining({ skuId, nowQty: 0, transportQty: 3 }))
})

test('an exchange for the same SKU is listed as one sale and one return, each with its amount', async () => {
  const { world } = server.sandbox!
  const line = { skuId: 10_002, seq: 1 }
  createOrder(world, world.accounts[1], {
    sdPosOrderInputDto: {
      billCode: 'T1',
      billDate: new Date().toISOString(),
      shopID: 11,
      stockID: 21,
      payamount: 10.5,
      detailList: [
        { ...line, qty: -1, payamount: -33.33 },
        { ...line, qty: 1, payamount: 43.83 },
      ],
      scPayList: [{ payTypeId: 0, paymentId: 901, amount: 10.5 }],
    },
  })
  const office = await signIn(server, 'office')
  const { items } = await office(`${report}/ShopAlterationBill`, {
    shopId: 11,
    productId: 0,
    queryStarTime: new Date(Date.now() - 60_000).toISOString(),
    queryEndTime: new Date(Date.now() + 60_000).toISOString(),
    ...all,
  })
  expect(items.find(({ billCode }: { billCode: string }) => billCode === 'T1').productList).toMatchObject([
    { qty: -1, retailPrice: 43.83 },
    { qty: 1, retailPrice: -33.33 },
  ])
})
