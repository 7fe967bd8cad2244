import type { BillLine } from '@/bills/lines'

/** The sums of a bill's lines, beside the pieces. */
export const amountKeys = [
  'orgTaxSettlementAmount',
  'orgSettlementAmount',
  'orgTaxAmount',
  'taxSettlementAmount',
] as const
export type SaleAmountKey = (typeof amountKeys)[number]

/** Prices in the bill's own money ("org"), with tax and without. */
type SalePriceKey = 'orgTaxPrice' | 'orgPrice' | 'orgTaxSettlementPrice' | 'orgSettlementPrice'

/** The unit in which a line counts, if that isn't a single piece: "10" may be ten cartons. */
export const unitOf = ({ factor = 1, unitName = '' }: SaleLine) => (Number(factor) === 1 ? '' : unitName)

/** A line of a wholesale bill. A field that is being typed may be empty. */
export interface SaleLine
  extends
    BillLine,
    Partial<Record<SaleAmountKey | SalePriceKey, number | ''>>,
    Partial<Record<'surplusQty' | 'canDeliveryQty', number | null>> {
  /** The amounts that the line was loaded with. */
  loaded?: Partial<Record<SaleAmountKey, number>>
  productSpec?: string
  unitId?: number
  unitName?: string
  /** How many basic units a unit has. */
  factor?: number
  /** In percent. */
  taxRate?: number
  deliveryDate?: string | Date
  /** The source line that it was made from, by its id, and by its bill and place there. */
  dtlId?: number
  sbillNo?: string
  sbillSeq?: number
  /** The last valid day of its batch. */
  validDay?: string
  returnReason?: number
}
