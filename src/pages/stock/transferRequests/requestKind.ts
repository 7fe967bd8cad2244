import { call, type Parameters } from '@/api'
import type { OwnSide, Side } from '@/bills/header'
import type { SelectRow } from '@/select'
import type { Scope } from '@/store'

/**
 * The kinds of a shop's requests: for goods ("listOfRequirements"), to give goods back ("returnInvoice"), or either
 * ("plain").
 */
export type RequestKind = 'listOfRequirements' | 'returnInvoice' | 'plain'

interface Rules {
  /** The side on which the user's own warehouse stands, whatever the chain says. */
  ownSide?: Side
  /** The number under which the service lists the warehouses on the other side. */
  partnerType?: number
  /** The list of requests offers only these warehouses, too. */
  listsPartners?: boolean
}
const kinds: Record<RequestKind, Rules> = {
  listOfRequirements: { ownSide: 'in', partnerType: 1, listsPartners: true },
  returnInvoice: { ownSide: 'out', partnerType: 2 },
  plain: {},
}
export const rulesOf = (kind: RequestKind) => kinds[kind]

export const requestKind = (from: string): RequestKind =>
  from === 'listOfRequirements' || from === 'returnInvoice' ? from : 'plain'

/** The side on which the chain places users whose requests can go either way (KC0023). */
export const usualSide = ({ KC0023 }: Parameters): Side | undefined =>
  KC0023 === '0' ? 'in' : KC0023 === '1' ? 'out' : undefined

/** The side on which the user's own warehouse stands. */
export const ownSide = (kind: RequestKind, parameters: Parameters) => kinds[kind].ownSide ?? usualSide(parameters)

/** The warehouses that supply a shop, or take back what it returns. They belong to the user's organisation. */
export async function partnerStocks(kind: RequestKind, { shop, ouId, ouName }: Scope): Promise<SelectRow[]> {
  const { partnerType: type } = kinds[kind]
  if (!shop || !type) return []
  const stocks = await call.get<{ stockId: number; stockName: string }[]>(
    'inventoryPort',
    'InvMovereqManagement/GetReatilStockInfos',
    { type, stockId: shop.stockId, ouId },
  )
  return (stocks ?? []).map((row) => ({ ...row, id: row.stockId, ouId, ouId_OuName: ouName }))
}

/** The fields of a shop's own side, and of the other side if it has just one partner. KC0072: organisations follow their warehouses. */
export function sidePresets(
  shopSide: Side | undefined,
  { KC0072 }: Parameters,
  { shop }: Pick<Scope, 'shop'>,
  partners: SelectRow[] = [],
): Record<Side, OwnSide> {
  const sides: Record<Side, OwnSide> = { out: {}, in: {} }
  if (!shop || !shopSide) return sides
  const ou = KC0072 === '1'
  sides[shopSide] = { ou, stock: { id: shop.stockId!, name: shop.stockName! } }
  if (partners.length === 1) {
    const [{ id, stockName }] = partners
    sides[shopSide === 'out' ? 'in' : 'out'] = { ou, stock: { id: id as number, name: stockName as string } }
  }
  return sides
}
