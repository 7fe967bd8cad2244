import { stored } from '@/platform'
import type { RoleType } from './role/kinds'

const handed = { in: 'session', until: 'signOut' } as const

/** In which role the user looks at the chain: its home says so, and the lists behind it follow. */
export const roleType = stored<RoleType>('roleType', handed)

/** What was tapped in the summary of low organisations: 1 their cans, 2 their new customers, and the area. */
export const kvHomedixin = stored<{ chooseData: number; opAreaId?: number }>('kvHomedixin', handed)

/** Whose deliveries are to be confirmed: a customer's at one organisation, and where the way back leads. */
export const receiptConfirmationKV = stored<{
  ouId: number
  confirmCustId: string
  isKvHome?: boolean
  isHomeCaiFu?: boolean
  [field: string]: unknown
}>('receiptConfirmationKV', handed)

/** Which of the finance cards was tapped. */
export const kvHomeCaiFu = stored<{ areaId: string; areaName: string; chooseOne: number }>('kvHomeCaiFu', handed)
