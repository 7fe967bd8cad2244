import { billsOf } from '../engine/bills'
import { among, fitting, from, like, newestFirst, until } from '../engine/list'
import { owns } from '../engine/ownership'
import type { Move } from '../engine/moves'
import { money, stockName, total } from '../engine/views'
import { paged, type Request } from '../service'
import { catalogue } from '../world/catalogue'
import { billKinds } from './kinds'

/** Every bill that has moved the stock in one direction, with what it moved in each warehouse. */
export function statement(request: Pick<Request, 'input' | 'user' | 'world'>, sign: 1 | -1) {
  const { input, world } = request
  const { sku } = catalogue(world)
  const pieces = (moves: Move[]) => moves.reduce((sum, move) => sum + move.qty * sign, 0)
  const isAsked = ({ skuId }: Move) =>
    !input.productCode || like('productCode', 'skuCode', 'barcode')(sku(skuId), input.productCode)
  const kinds = billKinds().filter(({ statementType }) => statementType)
  const rows = kinds.flatMap((kind) =>
    billsOf(world, kind).flatMap((bill) => {
      const moves = (bill.moved[kind.status] ?? []).filter((move) => move.qty * sign > 0 && isAsked(move))
      if (!moves.length) return []
      const payAmount = money(moves.reduce((sum, move) => sum + move.qty * sign * sku(move.skuId).retailPrice, 0))
      const createdTime = bill.movedAt?.[kind.status] ?? bill.createdTime
      const [{ stockId }] = moves
      return [
        {
          id: bill.id,
          billCode: bill.billCode,
          billTypeid: kind.statementType,
          billTypeName: kind.name,
          ouId: bill.ouId,
          ouName: world.group.ouName,
          stockId,
          stockName: stockName(world, stockId),
          createdTime,
          effectiveTime: createdTime,
          qty: pieces(moves),
          payAmount,
        },
      ]
    }),
  )
  const ownRows = rows.filter((row) => owns(request, { stockId: row.stockId }))
  const matchingRows = fitting(ownRows, input, {
    ouId: among('ouId'),
    stockId: among('stockId'),
    billTypeid: among('billTypeid'),
    billCode: like('billCode'),
    effectiveTimeStart: from('effectiveTime'),
    effectiveTimeEnd: until('effectiveTime'),
  })
  return {
    pagedResultDtoList: paged(newestFirst(matchingRows), input),
    totalDto: {
      billCount: matchingRows.length,
      qty: total(matchingRows, 'qty'),
      payAmount: total(matchingRows, 'payAmount'),
    },
  }
}
