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
  quick: SelectRow[],
): Record<'out' | 'in', OwnSide> {
  if (!shop) return { out: {}, in: {} }
  const own: OwnSide = { ou: KC0072 === '1', stock: { id: shop.stockId!, name: shop.stockName! } }
  const only = quick.length === 1 ? quick[0] : undefined
  const other: OwnSide = {
    ou: quick.length > 0,
    stock: only && { id: only.id as number, name: only.stockName as string },
  }
  return KC0025 === '1' ? { out: other, in: own } : { out: own, in: other }
}
