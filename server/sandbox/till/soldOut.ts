import { billCode, next } from '../engine/bills'
import { fitting, like, newestFirst, pageOf } from '../engine/list'
import { money, total } from '../engine/views'
import { refuse, type Fields, type Request } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { counters } from './tills'

/** How many pieces of a SKU may still be sold today. */
interface Rest {
  skuId: number
  productId: number
  qty: number
}

/** The list of a day. Each line counts from when it was saved; status 1 means that the day's check was made. */
interface DayRecord {
  id: number
  billCode: string
  createdTime: string
  createdBy: string
  counterId: number
  status: number
  isOver?: boolean
  lines: Rest[]
}
type Kept = Pick<World, 'keep'>

const day = 86_400_000
function newRecord(
  world: Kept,
  createdBy: string,
  counterId: number,
  rests: Record<number, number>,
  time = new Date(),
): DayRecord {
  const lines = catalogue(world)
    .skus.filter(({ productId }) => productId in rests)
    .map(({ skuId, productId }) => ({ skuId, productId, qty: rests[productId] }))
  return {
    id: next(world, 'soldOut', 5601),
    billCode: billCode(world, 'GQ', time),
    createdTime: time.toISOString(),
    createdBy,
    counterId,
    status: 0,
    lines,
  }
}

/** The demo shops and their counters share one list. Yesterday the coffee was sold out, today the scarves. */
const records = (world: Kept) =>
  world.keep('soldOutRecords', () => [
    { ...newRecord(world, '李敏', 111, { 1030: 0, 1031: 6 }, new Date(Date.now() - day)), status: 1, isOver: true },
    newRecord(world, '李敏', 111, { 1018: 0, 1019: 2 }),
  ])
const today = (world: Kept) => records(world).find(({ isOver }) => !isOver)
const find = (world: World, id: unknown) =>
  records(world).find((record) => record.id === Number(id)) ?? refuse('沽清记录不存在')

/** What is left of products whose SKUs are all limited. */
export function restsByProduct(world: Kept) {
  const lines = today(world)?.lines ?? []
  const products = new Set(lines.map(({ productId }) => productId))
  const restOf = (id: number) => lines.filter(({ productId }) => productId === id)
  const isWhole = (id: number) =>
    catalogue(world).skus.filter(({ productId }) => productId === id).length === restOf(id).length
  return new Map([...products].filter(isWhole).map((id) => [id, total(restOf(id), 'qty')]))
}

export function soldOutProducts(world: World, productIds: number[]) {
  const qtyByProduct = restsByProduct(world)
  return productIds
    .filter((id) => qtyByProduct.has(id))
    .map((productId) => ({ productId, isSoldout: true, qty: qtyByProduct.get(productId) }))
}

export const soldOutSkus = (world: World, skus: Fields[]) =>
  skus
    .map(({ skuId }) => ({ skuId, isSoldout: true, qty: leftOf(world, skuId) }))
    .filter(({ qty }) => qty !== undefined)

/** What is left of a SKU; nothing if it isn't limited. */
export const leftOf = (world: Kept, skuId: unknown) =>
  today(world)?.lines.find((line) => line.skuId === Number(skuId))?.qty

/** Subtracts sold pieces from those that may still be sold today. */
export function updateRest(world: World, line: Fields) {
  const rest = today(world)?.lines.find(({ skuId }) => skuId === Number(line.skuId ?? line.skuID))
  if (rest) rest.qty = Math.max(0, rest.qty - Number(line.qty))
}

const lineRow = (world: World, { skuId, productId, qty }: Rest) => {
  const { productName, specName, productCode, retailPrice } = catalogue(world).sku(skuId)
  return {
    skuId,
    productId,
    productName,
    specName,
    productCode,
    qty,
    retailPrice,
    amount: money(qty * retailPrice),
    soldoutType: 0,
  }
}
function recordRow(world: World, { lines, isOver: _over, ...record }: DayRecord) {
  const rows = lines.map((line) => lineRow(world, line))
  const counter = counters(world).find(({ id }) => id === record.counterId)
  return {
    ...record,
    ouName: '示范零售',
    shopName: world.shops.find(({ id }) => id === counter?.shopID)?.shopName,
    counterName: counter?.counterName,
    qty: total(rows, 'qty'),
    amount: total(rows, 'amount'),
  }
}

export const dayRecord = (world: World) => {
  const record = today(world)
  return record ? recordRow(world, record) : null
}
export const recordPage = (world: World, input: Fields) =>
  pageOf(newestFirst(records(world)), input, (record) => recordRow(world, record))
export const recordOf = (world: World, id: unknown) => recordRow(world, find(world, id))
export const linePage = (world: World, input: Fields) =>
  pageOf(
    fitting(
      find(world, input.recordId).lines.map((line) => lineRow(world, line)),
      input,
      { productName: like('productName'), productCode: like('productCode') },
    ),
    input,
    (row) => row,
  )

/** Sets how many pieces of SKUs are left today. SKUs already on the list get the new quantity. */
export function setRests({ input, world, user }: Request) {
  const lines = input.dtls as Fields[]
  if (lines.some(({ qty }) => !/^\d+$/.test(String(qty)))) refuse('库存数量必须为大于等于0的整数')
  if (!today(world)) records(world).push(newRecord(world, user.userName, Number(input.counterId), {}))
  const record = today(world)!
  for (const { skuId, qty } of lines) {
    const { productId } = catalogue(world).sku(skuId)
    const known = record.lines.find((line) => line.skuId === Number(skuId))
    if (known) known.qty = Number(qty)
    else record.lines.push({ skuId: Number(skuId), productId, qty: Number(qty) })
  }
  return true
}

export function dropRests(world: World, { recordId, skuIds }: Fields) {
  const record = find(world, recordId)
  record.lines = record.lines.filter(({ skuId }) => !(skuIds as unknown[]).map(Number).includes(skuId))
  return true
}

export function checkDay(world: World, id: unknown) {
  const record = find(world, id)
  if (record.status) refuse('当前收银台今天已沽清')
  record.status = 1
  return true
}

/** Clears the list for the next day. */
export function endDay(world: World) {
  for (const record of records(world)) record.isOver = true
  return true
}
