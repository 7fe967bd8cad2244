import { arrival, returnOrder, returnOut, stockIn } from '../bills/purchase/kinds'
import { piecesOf } from '../bills/purchase/progress'
import { billsOf } from '../engine/bills'
import type { World } from '../world'

/** Finds goods whose price isn't the ordered one. Goods from two orders keep both prices, however they were entered. */
const repriced = (world: World): string[] =>
  [arrival, stockIn, returnOrder, returnOut].flatMap((kind) => {
    const ordered = new Map(
      billsOf(world, kind.source!()).flatMap(({ lines }) => lines.map((line) => [line.id, line] as const)),
    )
    return billsOf(world, kind).flatMap(({ billCode, lines }) =>
      lines.flatMap(({ sourceDtlId, qty, orgTaxSettlementPrice: price }) => {
        const wanted = ordered.get(sourceDtlId)?.orgTaxSettlementPrice ?? price
        return qty && price !== wanted
          ? [`${billCode}: ${qty} pieces for ${price}, which were ordered at ${wanted}`]
          : []
      }),
    )
  })

/** No more goods may arrive than were ordered, come into stock than have arrived, or be returned than were received. */
export const purchaseRules = (world: World) => (): string[] => [
  ...repriced(world),
  ...[arrival, stockIn, returnOrder, returnOut].flatMap((kind) => {
    const linesInEffect = billsOf(world, kind)
      .filter(({ status }) => status === 4)
      .flatMap(({ lines }) => lines)
    return billsOf(world, kind.source!()).flatMap((bill) =>
      bill.lines.flatMap((line) => {
        const excessQty =
          piecesOf(linesInEffect.filter(({ sourceDtlId }) => sourceDtlId === line.id)) -
          (kind.allows?.(world, line) ?? Number(line.qty))
        return excessQty > 0
          ? [`${bill.billCode}: ${excessQty} more of line ${line.id} were passed on than there were`]
          : []
      }),
    )
  }),
]
