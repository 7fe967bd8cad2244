import { goods } from './goods'
import type { World } from './index'

/** The currency in which a supplier is paid, and how the amounts are calculated: 0 by the discount, 1 by the settlement price, 2 by the amount. */
interface Bank {
  currencyId: number
  computation: number
  isDefault: boolean
}

interface Terms {
  /** 2: the goods stay the supplier's until they are sold. */
  workProperties: number[]
  /** 0 includes the tax. */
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
const usual: Terms = { workProperties: [3], taxMode: 0, priceMode: 21, paymentTermId: 1, banks: [bank(1, 1)] }
/** By the place of the supplier. The last one has just been written down: nothing is settled yet. */
const terms: Partial<Terms>[] = [
  usual,
  { ...usual, workProperties: [2, 3], priceMode: 23, banks: [bank(1, 0)] },
  { ...usual, taxMode: 1, priceMode: 24, paymentTermId: 2, banks: [bank(2, 1), bank(1, 0, false)] },
  { ...usual, priceMode: 23, banks: [bank(3, 1)] },
  {},
]

/** Whom goods come from, and who brings them. */
export const suppliers = (world: Pick<World, 'keep'>): Contact[] =>
  world.keep('suppliers', () => {
    const makers = new Map(goods(world).skus.map((sku) => [sku.supplierId, sku.supplierName]))
    const all = [...makers, [604, '欧风面料'], [605, '新联服饰']] as const
    const contact = (id: number, contactName: string, isLogistics: boolean, more: Partial<Terms> = {}): Contact => ({
      id,
      contactName,
      contactCode: `GY${id}`,
      status: 1,
      isLogistics,
      ...more,
    })
    return [
      contact(801, '迅达物流', true, { taxMode: 0 }),
      contact(802, '同城快运', true, { taxMode: 0 }),
      ...all.map(([id, contactName], index) => contact(id, contactName, false, terms[index])),
    ]
  })
