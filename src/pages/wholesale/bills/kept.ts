import type { Parameters } from '@/api'
import { stored } from '@/platform'
import type { SaleHeader } from './saleHeader'

/** A bill or a line that another one can be made of, as the back end gives it. */
export interface Candidate {
  id: number
  billCode: string
  seq?: number
  billDate?: string
  customerName?: string
  qty?: number
  productId?: number
  productCode?: string
  productName?: string
  skuId?: number
  barCode?: string
  productSpec?: string
  [field: string]: unknown
}

/** Which sources are offered: fields of the query, spelt as the service wants them. */
export interface SourceQuestion {
  hasFastSearch: boolean
  params: Record<string, unknown>
}

/** The chosen sources: whole bills, or lines. */
export interface SourceChoice {
  selection: Candidate[]
  isFromBill: boolean
}

/** A bill's header, for the page that shows all of it and returns it with the changes. */
export const customerModifyData = stored<{ dataModel: SaleHeader; isModifiable: boolean; systemParams: Parameters }>(
  'customerModifyData',
  { in: 'session', until: 'signOut' },
)
export const customerModifyResult = stored<Partial<SaleHeader>>('customerModifyResult', {
  in: 'session',
  until: 'signOut',
})
export const selectSourceConfig = stored<SourceQuestion>('selectSourceConfig', { in: 'session', until: 'signOut' })
export const selectSourceResult = stored<SourceChoice>('selectSourceResult', { in: 'session', until: 'signOut' })
