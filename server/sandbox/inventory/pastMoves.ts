import { billKinds } from '../bills/kinds'
import { dayOf, startOf } from '../world/clock'
import { billsOf, demoMoves } from '../engine/bills'
import { deliveredTo, movedBy } from '../engine/movedBy'
import { openingStock } from '../engine/openingStock'
import type { Move, Moved } from '../engine/moves'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { grouped } from './grouped'

const day = 86_400_000

/** The moves of the demo's own bills. */
const movesOfBills = (world: World): Moved[] =>
  billKinds().flatMap((kind) => {
    if (!kind.moves) return []
    billsOf(world, kind)
    return demoMoves(world)
      .filter(({ file }) => file === kind.file)
      .flatMap(({ bill, moved }) =>
        (moved[kind.status] ?? []).map((move) => ({
          ...move,
          time: Date.parse(bill.auditTime || bill.createdTime),
          by: movedBy(world, kind, bill),
        })),
      )
  })

const keyOf = ({ stockId, skuId, batchNo }: Move) => `${stockId}/${skuId}/${batchNo}`
/** How many days ago each supplier delivered the older third of the goods, and the rest. */
const deliveries = [
  [210, 62],
  [155, 41],
  [118, 24],
]

/** Deliveries that explain the opening stock, as far as no other bill does. A surplus is written off. */
function movesOfDeliveries(world: World, billMoves: Moved[]): Moved[] {
  const billMovesByKey = grouped(billMoves, keyOf)
  const today = startOf(dayOf(Date.now()))
  // The newest demo bills are a minute old, so this is later.
  const adjustedAt = Date.now() - 30_000
  return [
    ...grouped(
      [...openingStock(world), ...billMoves.filter(({ qty }) => qty < 0).map((move) => ({ ...move, qty: 0 }))],
      keyOf,
    ),
  ].flatMap(([key, moves]) => {
    const [{ stockId, skuId, batchNo }] = moves
    const explainingMoves = billMovesByKey.get(key) ?? []
    const sumQty = (rows: Move[]) => rows.reduce((sum, move) => sum + move.qty, 0)
    const sortedMoves = [...explainingMoves].sort((one, other) => one.time - other.time)
    // The stock must never have been negative.
    const neededQty = Math.max(0, ...sortedMoves.map((_, index) => -sumQty(sortedMoves.slice(0, index + 1))))
    const unexplainedQty = sumQty(moves) - sumQty(explainingMoves)
    const qty = Math.max(neededQty, unexplainedQty)
    const arrivedCodes = new Set(explainingMoves.filter((move) => move.qty > 0).flatMap(({ codes }) => codes))
    const codes = [...new Set(moves.flatMap((move) => move.codes))].filter((code) => !arrivedCodes.has(code))
    const makeDelivery = (partQty: number, daysAgo: number): Moved[] => {
      const { by, at } = deliveredTo(stockId, today - daysAgo * day)
      return partQty
        ? [
            {
              stockId,
              skuId,
              batchNo,
              qty: partQty,
              codes,
              time: at,
              by: { ...by, partner: catalogue(world).sku(skuId).supplierName },
            },
          ]
        : []
    }
    const surplusQty = qty - unexplainedQty
    const [olderDays, newerDays] = deliveries[catalogue(world).sku(skuId).supplierId % deliveries.length]
    const olderQty = codes.length ? 0 : Math.floor(qty / 3)
    const adjustments: Moved[] = surplusQty
      ? [
          {
            stockId,
            skuId,
            batchNo,
            qty: -surplusQty,
            codes: [],
            time: adjustedAt,
            by: { billCode: `TZ${stockId}`, kind: 'adjustment' },
          },
        ]
      : []
    return [...makeDelivery(olderQty, olderDays), ...makeDelivery(qty - olderQty, newerDays), ...adjustments]
  })
}

/** All moves before the start of the sandbox, which together give the opening stock. */
export const pastMoves = (world: World) =>
  world.keep('pastMoves', () => {
    const billMoves = movesOfBills(world)
    return [...movesOfDeliveries(world, billMoves), ...billMoves]
  })
