import type { Scope } from '@/store'
import type { Side } from './useSides'

/** The default for one side of a new bill, or of a list's question, before anybody has chosen. */
export interface OwnSide {
  /** The user's organisation. */
  ou?: boolean
  stock?: { id: number; name: string }
}

/** The defaults of both sides as a list's query has them: `OutOuId`, `OutStockName` … */
export const sideQuery = (sides: Record<Side, OwnSide>, { ouId, ouName }: Scope) =>
  Object.assign(
    {},
    ...(
      [
        ['Out', sides.out],
        ['In', sides.in],
      ] as const
    ).map(([name, { ou, stock }]) => ({
      ...(ou && { [`${name}OuId`]: [ouId], [`${name}OuName`]: ouName }),
      ...(stock && { [`${name}StockId`]: [stock.id], [`${name}StockName`]: stock.name }),
    })),
  ) as Record<string, unknown>
