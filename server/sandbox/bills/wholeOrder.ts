import { statusNames, type Bill, type BillKind, type Line } from '../engine/kind'
import { rowsOf } from '../engine/lines'
import { among, fitting, from, newestFirst, pageOf, until, usualRules } from '../engine/list'
import { ownBill, ownBills } from '../engine/ownership'
import { save } from '../engine/save'
import { total } from '../engine/views'
import { anyCase, refuse, type Fields, type Method } from '../service'
import type { World } from '../world'

/*
 * Orders that shops place ahead. Each save sends the whole order: lines that are not among its `detail` are deleted.
 */

export const wholeLists = { create: 'linesToCreate', update: 'linesToUpdate', remove: 'linesToRemove' }

export function checkShop(bill: Bill, world: World) {
  if (!Number(bill.ouId)) refuse('请选择业务组织!')
  if (!world.shops.some((shop) => shop.id === Number(bill.shopId))) refuse('请选择店铺名称!')
}

const saveWhole =
  (kind: BillKind): Method =>
  (request) => {
    const rows = rowsOf(request.input.detail)
    const savedLines = Number(request.input.id) ? ownBill(request, kind, request.input.id).lines : []
    const input = anyCase({
      ...(request.body as Fields),
      linesToCreate: rows.filter((row) => !Number(row.id)),
      linesToUpdate: rows.filter((row) => Number(row.id)),
      linesToRemove: savedLines.filter((line) => !rows.some((row) => Number(row.id) === line.id)),
    })
    return save({ ...request, input }, kind)
  }

type Priced = (world: World, bill: Bill, line: Line) => { price: number; amount: number }

/** An order as its list and its own page show it. */
export function orderRow(world: World, { lines, moved: _moved, ...header }: Bill, priceLine: Priced) {
  const bill = { ...header, lines, moved: {} } as Bill
  return {
    ...header,
    ouName: world.group.ouName,
    shopName: world.shops.find((shop) => shop.id === Number(header.shopId))?.shopName ?? '',
    statusName: statusNames[header.status],
    qty: total(lines, 'qty'),
    amount: total(
      lines.map((line) => priceLine(world, bill, line)),
      'amount',
    ),
  }
}

/** The calls that both kinds of orders have. */
export function orderMethods(kind: BillKind, priceLine: Priced) {
  const write = saveWhole(kind)
  return {
    write,
    GetList: ((request) => {
      const { input, world } = request
      const orders = fitting(ownBills(request, kind), input, {
        ...usualRules(world),
        ouId: among('ouId'),
        shopId: among('shopId'),
        status: among('status'),
        createdTimeS: from('createdTime'),
        createdTimeE: until('createdTime'),
      })
      return pageOf(newestFirst(orders), input, (bill) => orderRow(world, bill, priceLine))
    }) satisfies Method,
  }
}
