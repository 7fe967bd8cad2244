import { billCode, next } from '../engine/bills'
import { stock } from '../engine/stock'
import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import type { Account } from '../world/people'
import { stocks } from '../world/stocks'
import { lackOf, machinesOf, supplyStock } from './machines'

interface Share {
  auvVendor: number
  qty: number
}
interface PreparedLine {
  id: number
  skuId: number
  qty: number
  /** How many pieces are for which machine. */
  shares: Share[]
}
/** A bill for goods that are brought to a field's machines. */
interface Preparation extends Fields {
  id: number
  billCode: string
  outOuId: number
  outStockId: number | ''
  /** 0 open, 4 confirmed: the goods are in the field. */
  status: 0 | 4
  createdTime: string
  createdBy: string
  lines: PreparedLine[]
}

const allPreparations = (world: World) => world.keep('preparations', () => [] as Preparation[])
export const findPreparation = (world: World, id: unknown) =>
  allPreparations(world).find((bill) => bill.id === Number(id)) ?? refuse('备货单不存在或已被删除')

/** Makes a bill of the missing goods, without those that are in the field's supply stock or on other bills. */
function prepareWhatLacks(world: World, ouId: number) {
  if (allPreparations(world).some((bill) => bill.outOuId === ouId && !bill.status)) return
  const { id: supplyStockId } = supplyStock(world, ouId)
  const sharesBySku = new Map<number, Share[]>()
  for (const machine of machinesOf(world, ouId))
    for (const slot of machine.slots) {
      const qty = lackOf(world, machine, slot)
      if (qty) sharesBySku.set(slot.skuId, [...(sharesBySku.get(slot.skuId) ?? []), { auvVendor: machine.id, qty }])
    }
  const lines = [...sharesBySku].flatMap(([skuId, shares]) => {
    let remainingSupply = stock(world).qty(supplyStockId, skuId)
    const openShares = shares
      .map(({ auvVendor, qty }) => {
        const covered = Math.min(remainingSupply, qty)
        remainingSupply -= covered
        return { auvVendor, qty: qty - covered }
      })
      .filter(({ qty }) => qty > 0)
    return openShares.length
      ? [
          {
            id: next(world, 'preparedLine', 301),
            skuId,
            shares: openShares,
            qty: openShares.reduce((sum, { qty }) => sum + qty, 0),
          },
        ]
      : []
  })
  if (lines.length)
    allPreparations(world).push({
      id: next(world, 'preparation', 201),
      billCode: billCode(world, 'BH'),
      outOuId: ouId,
      outStockId: '',
      status: 0,
      createdTime: new Date().toISOString(),
      createdBy: '系统',
      lines,
    })
}

export function preparations(world: World, ouIds: number[]) {
  for (const ouId of ouIds) prepareWhatLacks(world, ouId)
  return allPreparations(world)
    .filter(({ outOuId }) => ouIds.includes(outOuId))
    .reverse()
}

export const headerOf = (world: World, { lines, ...bill }: Preparation) => ({
  ...bill,
  statusName: bill.status ? '已确认' : '待备货',
  ouStockName: stocks(world).find(({ id }) => id === bill.outStockId)?.stockName ?? '',
  qty: lines.reduce((sum, { qty }) => sum + qty, 0),
  auvCount: new Set(lines.flatMap(({ shares }) => shares.map(({ auvVendor }) => auvVendor))).size,
})
export function lineOf(world: World, { id, skuId, qty }: PreparedLine) {
  const { barcode: barCode, skuCode, productId, productCode, productName } = catalogue(world).sku(skuId)
  return {
    id,
    skuId,
    qty,
    barCode,
    skuCode,
    productId,
    productCode,
    productName,
    prodcutName: productName,
    image: `goods/${productId}.svg`,
  }
}
const machineOf = (world: World, id: number) => machinesOf(world).find((machine) => machine.id === id)!
const shareRow = (world: World, { auvVendor, qty }: Share) => ({
  auvVendor,
  qty,
  auvVendorCode: machineOf(world, auvVendor).vendorCode,
  auvVendorAddres: machineOf(world, auvVendor).mapName,
})

export const lineWithMachines = (world: World, line: PreparedLine) => ({
  invStockingListDtlBasicDto: lineOf(world, line),
  invStockingListDtlAuvBasicDtos: line.shares.map((share) => shareRow(world, share)),
})
export function machineTotals(world: World, { lines }: Preparation) {
  const shares = lines.flatMap((line) => line.shares)
  return [...new Set(shares.map(({ auvVendor }) => auvVendor))].map((auvVendor) => {
    const machineShares = shares.filter((share) => share.auvVendor === auvVendor)
    return {
      ...shareRow(world, { auvVendor, qty: machineShares.reduce((sum, { qty }) => sum + qty, 0) }),
      productCount: machineShares.length,
    }
  })
}

function findOpenPreparation(world: World, id: unknown) {
  const bill = findPreparation(world, id)
  if (bill.status) refuse('备货单已确认，不能修改')
  return bill
}
/** A changed quantity goes to the machines in order, and the rest to the last one. */
function share(line: PreparedLine, qty: number) {
  let remainingQty = qty
  line.shares = line.shares.map((oldShare, index) => {
    const newQty = index === line.shares.length - 1 ? remainingQty : Math.min(remainingQty, oldShare.qty)
    remainingQty -= newQty
    return { ...oldShare, qty: newQty }
  })
  line.qty = qty
}
export function save(world: World, input: Fields) {
  const bill = findOpenPreparation(world, input.id)
  const changes = ((input.dtlList ?? []) as Fields[]).map((row) => ({
    line: bill.lines.find(({ id }) => id === Number(row.id)) ?? refuse('备货明细不存在'),
    qty: Number(row.qty),
  }))
  if (changes.some(({ qty }) => !Number.isInteger(qty) || qty <= 0)) refuse('备货数量必须是大于0的整数')
  for (const { line, qty } of changes) share(line, qty)
  bill.outStockId = Number(input.outStockId) || ''
}
/** Moves the goods from their warehouse to the field. */
export function confirm(world: World, user: Account, id: unknown) {
  const bill = findOpenPreparation(world, id)
  if (!bill.outStockId) refuse('出库仓库不能为空')
  const { id: supplyStockId } = supplyStock(world, bill.outOuId)
  const moves = bill.lines.flatMap(({ skuId, qty }) =>
    [
      [Number(bill.outStockId), -qty],
      [supplyStockId, qty],
    ].map(([stockId, pieces]) => ({ stockId, skuId, batchNo: '', codes: [], qty: pieces })),
  )
  stock(world).apply(moves, { by: { billCode: bill.billCode, kind: 'stockPrepOrder' } })
  Object.assign(bill, { status: 4, checkTime: new Date().toISOString(), checker: user.userName })
}
export function remove(world: World, id: unknown) {
  allPreparations(world).splice(allPreparations(world).indexOf(findOpenPreparation(world, id)), 1)
}
