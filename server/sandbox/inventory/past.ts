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
const ofBills = (world: World): Moved[] =>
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
function ofDeliveries(world: World, others: Moved[]): Moved[] {
  const known = grouped(others, keyOf)
  const today = startOf(dayOf(Date.now()))
  // The newest demo bills are a minute old, so this is later.
  const adjustedAt = Date.now() - 30_000
  return [
    ...grouped(
      [...openingStock(world), ...others.filter(({ qty }) => qty < 0).map((move) => ({ ...move, qty: 0 }))],
      keyOf,
    ),
  ].flatMap(([key, moves]) => {
    const [{ stockId, skuId, batchNo }] = moves
    const explained = known.get(key) ?? []
    const ownSum = (rows: Move[]) => rows.reduce((sum, move) => sum + move.qty, 0)
    const inOrder = [...explained].sort((one, other) => one.time - other.time)
    // The stock must never have been negative.
    const needed = Math.max(0, ...inOrder.map((_, index) => -ownSum(inOrder.slice(0, index + 1))))
    const missing = ownSum(moves) - ownSum(explained)
    const qty = Math.max(needed, missing)
    const came = new Set(explained.filter((move) => move.qty > 0).flatMap(({ codes }) => codes))
    const codes = [...new Set(moves.flatMap((move) => move.codes))].filter((code) => !came.has(code))
    const move = (part: number, daysAgo: number): Moved[] => {
      const { by, at } = deliveredTo(stockId, today - daysAgo * day)
      return part
        ? [
            {
              stockId,
              skuId,
              batchNo,
              qty: part,
              codes,
              time: at,
              by: { ...by, partner: catalogue(world).sku(skuId).supplierName },
            },
          ]
        : []
    }
    const lost = qty - missing
    const [older, newer] = deliveries[catalogue(world).sku(skuId).supplierId % deliveries.length]
    const old = codes.length ? 0 : Math.floor(qty / 3)
    const adjusted: Moved[] = lost
      ? [
          {
            stockId,
            skuId,
            batchNo,
            qty: -lost,
            codes: [],
            time: adjustedAt,
            by: { billCode: `TZ${stockId}`, kind: 'adjustment' },
          },
        ]
      : []
    return [...move(old, older), ...move(qty - old, newer), ...adjusted]
  })
}

/** All moves before the start of the sandbox, which together give the opening stock. */
export const pastMoves = (world: World) =>
  world.keep('pastMoves', () => {
    const others = ofBills(world)
    return [...ofDeliveries(world, others), ...others]
  })
