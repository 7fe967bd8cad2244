import type { World } from './index'

/** The currency in which a supplier is paid, and how the amounts are calculated: 0 by the discount, 1 by the settlement price, 2 by the amount. */
interface Bank {
  currencyId: number
  computation: number
  isDefault: boolean
}

interface Terms {
  /** 2 means that the goods remain the supplier's until they are sold. */
  workProperties: number[]
  /** 0 means that prices include the tax. */
  taxMode: number
  priceMode: number
  paymentTermId: number
  banks: Bank[]
}

export interface Contact extends Partial<Terms> {
  id: number
  contactName: string
  isLogistics: boolean
  contactCode: string
  status: number
  sent?: Record<string, unknown>
}

const bank = (currencyId: number, computation: number, isDefault = true): Bank => ({
  currencyId,
  computation,
  isDefault,
})
const usualTerms: Terms = { workProperties: [3], taxMode: 0, priceMode: 21, paymentTermId: 1031, banks: [bank(1, 1)] }

interface Supplier extends Partial<Terms> {
  id: number
  contactName: string
  isLogistics?: boolean
}

/** Suppliers of goods, and logistics companies. Articles of `goods.ts` name their supplier by its id. */
const rows: Supplier[] = [
  { id: 801, contactName: '迅达物流', isLogistics: true, taxMode: 0 },
  { id: 802, contactName: '同城快运', isLogistics: true, taxMode: 0 },
  { id: 601, contactName: '华美制衣', ...usualTerms },
  { id: 602, contactName: '锦程服饰', ...usualTerms, workProperties: [2, 3], priceMode: 23, banks: [bank(1, 0)] },
  {
    id: 603,
    contactName: '远山织造',
    ...usualTerms,
    taxMode: 1,
    priceMode: 24,
    paymentTermId: 1032,
    banks: [bank(2, 1), bank(1, 0, false)],
  },
  { id: 604, contactName: '欧风面料', ...usualTerms, priceMode: 23, banks: [bank(3, 1)] },
  // A new supplier, with whom no terms are settled yet.
  { id: 605, contactName: '新联服饰' },
]

/** The name of a supplier on the first day. */
export const initialNameOf = (supplierId: number) => rows.find(({ id }) => id === supplierId)!.contactName

export const suppliers = (world: Pick<World, 'keep'>): Contact[] =>
  world.keep('suppliers', () =>
    rows.map(({ id, contactName, isLogistics = false, ...terms }) => ({
      id,
      contactName,
      contactCode: `GY${id}`,
      status: 1,
      isLogistics,
      ...terms,
    })),
  )
