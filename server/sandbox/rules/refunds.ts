import { money, total } from '../engine/views'
import type { Fields } from '../service'
import { refunded, tradeOf } from '../till/gateway'
import type { Order } from '../till/orders'
import type { World } from '../world'

const walletKinds = [2, 3, 16]

/** Wallet payments that returns have refunded, but the wallet hasn't paid back yet, with the orders of the returns. */
export function owedByWallets(world: World, made: Order[]): { billCodes: string[]; debt: string }[] {
  const refundsByPayment = new Map<string, { billCodes: string[]; lines: Fields[] }>()
  for (const { billCode, scPayList } of made)
    for (const line of scPayList) {
      if (!line.ofReturn || !walletKinds.includes(Number(line.payTypeId))) continue
      // A payment that was entered by hand has no number, and is known by its place in its order.
      const name = String(line.outTradeNo || `${billCode}, payment ${String(line.sourceSeq)}`)
      const { billCodes, lines } = refundsByPayment.get(name) ?? { billCodes: [], lines: [] }
      refundsByPayment.set(name, { billCodes: [...billCodes, billCode], lines: [...lines, line] })
    }
  return [...refundsByPayment].flatMap(([name, { billCodes, lines }]) => {
    const trade = tradeOf(world, name)
    const owed = money(-total(lines, 'amount') - (trade ? refunded(trade) / 100 : 0))
    return owed > 0 ? [{ billCodes, debt: `${owed} of ${String(lines[0].paymentName)} ${name}` }] : []
  })
}
