import { billCode, next } from '../engine/bills'
import { stock } from '../engine/stock'
import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import type { Account } from '../world/people'
import { stocks } from '../world/stocks'
import { lackOf, machinesOf, supplyStock } from './fields'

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

const all = (world: World) => world.keep('preparations', () => [] as Preparation[])
export const findPreparation = (world: World, id: unknown) =>
  all(world).find((bill) => bill.id === Number(id)) ?? refuse('备货单不存在或已被删除')

/** Makes a bill of the missing goods, without those that are in the field's supply stock or on other bills. */
function prepareWhatLacks(world: World, ouId: number) {
  if (all(world).some((bill) => bill.outOuId === ouId && !bill.status)) return
  const { id: supply } = supplyStock(world, ouId)
  const wanted = new Map<number, Share[]>()
  for (const machine of machinesOf(world, ouId))
    for (const slot of machine.slots) {
      const qty = lackOf(world, machine, slot)
      if (qty) wanted.set(slot.skuId, [...(wanted.get(slot.skuId) ?? []), { auvVendor: machine.id, qty }])
    }
  const lines = [...wanted].flatMap(([skuId, shares]) => {
    let there = stock(world).qty(supply, skuId)
    const open = shares
      .map(({ auvVendor, qty }) => {
        const covered = Math.min(there, qty)
        there -= covered
        return { auvVendor, qty: qty - covered }
      })
      .filter(({ qty }) => qty > 0)
    return open.length
      ? [
          {
            id: next(world, 'preparedLine', 301),
            skuId,
            shares: open,
            qty: open.reduce((sum, { qty }) => sum + qty, 0),
          },
        ]
      : []
  })
  if (lines.length)
    all(world).push({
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
  return all(world)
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
const shown = (world: World, { auvVendor, qty }: Share) => ({
  auvVendor,
  qty,
  auvVendorCode: machineOf(world, auvVendor).vendorCode,
  auvVendorAddres: machineOf(world, auvVendor).mapName,
})

export const lineWithMachines = (world: World, line: PreparedLine) => ({
  invStockingListDtlBasicDto: lineOf(world, line),
  invStockingListDtlAuvBasicDtos: line.shares.map((share) => shown(world, share)),
})
export function machineTotals(world: World, { lines }: Preparation) {
  const shares = lines.flatMap((line) => line.shares)
  return [...new Set(shares.map(({ auvVendor }) => auvVendor))].map((auvVendor) => {
    const own = shares.filter((share) => share.auvVendor === auvVendor)
    return { ...shown(world, { auvVendor, qty: own.reduce((sum, { qty }) => sum + qty, 0) }), productCount: own.length }
  })
}

function openOne(world: World, id: unknown) {
  const bill = findPreparation(world, id)
  if (bill.status) refuse('备货单已确认，不能修改')
  return bill
}
/** A changed quantity goes to the machines in order, and the rest to the last one. */
function share(line: PreparedLine, qty: number) {
  let left = qty
  line.shares = line.shares.map((one, index) => {
    const own = index === line.shares.length - 1 ? left : Math.min(left, one.qty)
    left -= own
    return { ...one, qty: own }
  })
  line.qty = qty
}
export function save(world: World, input: Fields) {
  const bill = openOne(world, input.id)
  const changed = ((input.dtlList ?? []) as Fields[]).map((row) => ({
    line: bill.lines.find(({ id }) => id === Number(row.id)) ?? refuse('备货明细不存在'),
    qty: Number(row.qty),
  }))
  if (changed.some(({ qty }) => !Number.isInteger(qty) || qty <= 0)) refuse('备货数量必须是大于0的整数')
  for (const { line, qty } of changed) share(line, qty)
  bill.outStockId = Number(input.outStockId) || ''
}
/** Moves the goods from their warehouse to the field. */
export function confirm(world: World, user: Account, id: unknown) {
  const bill = openOne(world, id)
  if (!bill.outStockId) refuse('出库仓库不能为空')
  const { id: supply } = supplyStock(world, bill.outOuId)
  const moves = bill.lines.flatMap(({ skuId, qty }) =>
    [
      [Number(bill.outStockId), -qty],
      [supply, qty],
    ].map(([stockId, pieces]) => ({ stockId, skuId, batchNo: '', codes: [], qty: pieces })),
  )
  stock(world).apply(moves, { by: { billCode: bill.billCode, kind: 'stockPrepOrder' } })
  Object.assign(bill, { status: 4, checkTime: new Date().toISOString(), checker: user.userName })
}
export function remove(world: World, id: unknown) {
  all(world).splice(all(world).indexOf(openOne(world, id)), 1)
}
