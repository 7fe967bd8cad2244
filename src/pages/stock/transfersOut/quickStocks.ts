import type { SelectRow } from '@/select'
import type { Scope } from '@/store'
import { taxFreeStocks } from './assumed'

/** The tax-free warehouses between which a shop transfers quickly, each with the user's organisation. */
export async function quickStocks({ shop, ouId, ouName }: Scope): Promise<SelectRow[]> {
  if (!shop) return []
  const found = await taxFreeStocks(ouId, shop.id)
  return (found ?? []).map((row) => ({ ...row, id: row.stockId, ouId, ouId_OuName: ouName }))
}
