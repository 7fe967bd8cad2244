import type { Parameters } from '@/api'
import type { OwnSide } from '@/bills/header'
import type { SelectRow } from '@/select'
import type { Scope } from '@/store'

/**
 * Where a store user's shop stands, and in a quick transfer the one warehouse that it can go to. KC0025 says whether the
 * shop sends ("0") or receives ("1").
 */
export function ownSides(
  { KC0025, KC0072 }: Parameters,
  { shop }: Scope,
  quickStocks: SelectRow[],
): Record<'out' | 'in', OwnSide> {
  if (!shop) return { out: {}, in: {} }
  const ownSide: OwnSide = { ou: KC0072 === '1', stock: { id: shop.stockId!, name: shop.stockName! } }
  const onlyStock = quickStocks.length === 1 ? quickStocks[0] : undefined
  const otherSide: OwnSide = {
    ou: quickStocks.length > 0,
    stock: onlyStock && { id: onlyStock.id as number, name: onlyStock.stockName as string },
  }
  return KC0025 === '1' ? { out: otherSide, in: ownSide } : { out: ownSide, in: otherSide }
}
