import { stored } from '@/platform'
import type { RoleType } from './role/kinds'

const handed = { in: 'session', until: 'signOut' } as const

/** The user's present role: set by the home page, and read by the lists that it opens. */
export const roleType = stored<RoleType>('roleType', handed)

/** The tapped part of the summary of low figures: 1 for core cans, 2 for new customers, and the area. */
export const kvHomedixin = stored<{ chooseData: number; opAreaId?: number }>('kvHomedixin', handed)

/** The customer whose deliveries are to be confirmed, at one organisation, and the page to return to. */
export const receiptConfirmationKV = stored<{
  ouId: number
  confirmCustId: string
  isKvHome?: boolean
  isHomeCaiFu?: boolean
}>('receiptConfirmationKV', handed)

/** Which of the finance cards was tapped. */
export const kvHomeCaiFu = stored<{ areaId: string; areaName: string; chooseOne: number }>('kvHomeCaiFu', handed)
