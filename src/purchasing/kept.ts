import { stored } from '@/platform'
import type { PurchaseHeader } from './kind'

const handed = { in: 'session', until: 'signOut' } as const

/** A bill's header, for the page that shows all its fields and returns it when the user confirms. */
export const purchaseHeader = stored<{
  header: PurchaseHeader
  hasLines: boolean
  isOpen: boolean
  keepsDept: boolean
}>('purchaseHeader', handed)
export const purchaseHeaderResult = stored<Partial<PurchaseHeader>>('purchaseHeaderResult', handed)
/** The bill to which lines of others are added; without one a new bill is made of them. */
export const purchaseTarget = stored<PurchaseHeader>('purchaseTarget', handed)
/** Lines were added from a source. */
export const refreshDetailStatus = stored<boolean>('refreshDetailStatus', handed)
