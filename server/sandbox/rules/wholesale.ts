import { billsOf } from '../engine/bills'
import { money } from '../engine/views'
import { change, inbound, order, outbound, saleReturn, shipment } from '../wholesale/kinds'
import { takenBy } from '../wholesale/progress'
import type { World } from '../world'

/** What each kind is made of. */
const made = [
  [shipment, order],
  [outbound, shipment],
  [saleReturn, order],
  [inbound, saleReturn],
] as const

/** Of an order's line exactly what changes in effect have cancelled is cancelled. */
const miscounted = (world: World): string[] => {
  const inForce = billsOf(world, change).filter(
    ({ status, changeFieldId }) => status === 4 && Number(changeFieldId) === 1,
  )
  return billsOf(world, order).flatMap(({ billCode, lines }) =>
    lines.flatMap(({ id, seq, cancelQty = 0 }) => {
      const own = inForce.flatMap((bill) => bill.lines.filter(({ soDtlId }) => Number(soDtlId) === id))
      const wanted = own.reduce((sum, line) => sum + Number(line.cancelQty), 0)
      return wanted === Number(cancelQty) ? [] : [`${billCode} line ${seq}: ${cancelQty} cancelled, not ${wanted}`]
    }),
  )
}

/** No bill passes on more than its source had, and what comes back is worth at most what was paid. */
export const wholesaleRules = (world: World) => (): string[] => [
  ...miscounted(world),
  ...made.flatMap(([kind, source]) => {
    const taken = takenBy(world, kind)
    return billsOf(world, source).flatMap((bill) =>
      bill.lines.flatMap((line) => {
        const rest = Number(line[source.lines.qty]) - Number(line.cancelQty ?? 0) - taken(bill.billCode, line.seq)
        const own = billsOf(world, kind)
          .filter(({ status }) => status < 5)
          .flatMap((other) =>
            other.lines.filter(({ sbillNo, sbillSeq }) => sbillNo === bill.billCode && Number(sbillSeq) === line.seq),
          )
        const worth = money(own.reduce((sum, { orgTaxSettlementAmount }) => sum + Number(orgTaxSettlementAmount), 0))
        const paid = money(Number(line.orgTaxSettlementAmount))
        return [
          ...(rest < 0 ? [`${bill.billCode} line ${line.seq}: ${-rest} more were passed on than there were`] : []),
          ...(kind === saleReturn && worth > paid
            ? [`${bill.billCode} line ${line.seq}: ${worth} comes back of ${paid}`]
            : []),
        ]
      }),
    )
  }),
]
