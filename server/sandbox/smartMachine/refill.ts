import { billsOf, newBill, next } from '../engine/bills'
import { mustHave } from '../engine/rights'
import { stock } from '../engine/stock'
import { refuse, type Fields, type Request } from '../service'
import { transferOut } from '../bills/transfer'
import { catalogue } from '../world/catalogue'
import { stocks } from '../world/stocks'
import { lackOf, machinesOf, supplyStock } from './machines'
import { equipment, placeName } from '../world/machines'

/** Moves goods from a field's supply stock into a machine or back to a warehouse, by one transfer that takes effect at once. */
export function moveSupplies({ input, user, world }: Request) {
  const { id: supplyStockId } = supplyStock(world, input.outOuId)
  const [fromStockId, toStockId] = [Number(input.outStockId), Number(input.inStockId)]
  if (fromStockId !== supplyStockId) refuse('只能从场域的备货仓调出')
  const machine = machinesOf(world, input.outOuId).find(({ stockId }) => stockId === toStockId)
  mustHave(user, machine ? 'replenishmentList' : 'returnStockOrder', 'Create')
  if (!machine && ![...stocks(world), ...equipment(world).warehouses].some(({ id }) => id === toStockId))
    refuse('请选择退回仓库')
  const rows = ((input.inoutDtlCreatList ?? []) as Fields[]).map(({ skuId, outQty }) => ({
    skuId: Number(skuId),
    qty: Number(outQty),
  }))
  if (!rows.length || rows.some(({ qty }) => !Number.isInteger(qty) || qty <= 0)) refuse('数量必须是大于0的整数')
  for (const { skuId, qty } of machine ? rows : []) {
    const slot = machine!.slots.find((one) => one.skuId === skuId) ?? refuse('智贩机没有这种商品的货道')
    const room = lackOf(world, machine!, slot)
    if (qty > room) refuse(`货道 ${slot.locationCode} 只能再放 ${room} 件`)
  }
  const bill = newBill(world, transferOut, user)
  const outMoves = rows.map(({ skuId, qty }) => ({ stockId: fromStockId, skuId, batchNo: '', codes: [], qty: -qty }))
  const inMoves = outMoves.map((move) => ({ ...move, stockId: toStockId, qty: -move.qty }))
  stock(world).apply([...outMoves, ...inMoves], {
    by: { billCode: bill.billCode, kind: transferOut.pageKey, partner: placeName(world, toStockId) },
  })
  const now = new Date().toISOString()
  Object.assign(bill, {
    outOuId: Number(input.outOuId),
    inOuId: Number(input.inOuId),
    outStockId: fromStockId,
    inStockId: toStockId,
    outdate: input.outdate ?? now,
    indate: input.indate ?? now,
    remark: input.remark ?? '',
    isReplenish: !!machine,
    outBillStatus: 4,
    inBillStatus: 4,
    auditTime: now,
    auditBy: user.userName,
    inCheckTime: now,
    inCreatedBy: user.userName,
    lines: rows.map(({ skuId, qty }) => ({
      id: next(world, 'line', 70_001),
      skuId,
      batchNo: '',
      outQty: qty,
      inQty: qty,
      outCodes: [],
      inCodes: [],
    })),
    moved: { outBillStatus: outMoves, inBillStatus: inMoves },
  })
  billsOf(world, transferOut).push(bill)
  return bill.id
}

/** The supply stock, in the form of the page for returns. */
export function supplies({ input, world }: Request) {
  const searchTexts = (field: string) =>
    [input[field] ?? []]
      .flat()
      .map((text) => String(text).trim())
      .filter(Boolean)
  const matches = (texts: string[], ...values: string[]) =>
    !texts.length || texts.some((text) => values.some((value) => value.includes(text)))
  const rows = [...stock(world).qtyBySku(Number([input.stockId].flat()[0]))]
    .filter(([, qty]) => qty > 0)
    .map(([skuId, nowQty]) => ({ ...catalogue(world).sku(skuId), nowQty }))
  const matchingRows = rows.filter(
    ({ barcode, skuCode, productCode, productName }) =>
      matches(searchTexts('barAndSkuList'), barcode, skuCode) &&
      matches(searchTexts('productCode'), productCode) &&
      matches(searchTexts('productName'), productName),
  )
  const skip = Number(input.SkipCount ?? 0)
  const items = matchingRows
    .slice(skip, skip + Number(input.MaxResultCount ?? 10))
    .map(({ skuId, productId, productName, barcode, nowQty }) => ({
      skuId,
      productId,
      productName,
      barCode: barcode,
      nowQty,
      image: `goods/${productId}.svg`,
      storageLocationId: 0,
    }))
  return { invReportBasicDtos: { items, totalCount: matchingRows.length } }
}
