import { stored } from '@/platform'
import type { Applicant } from './application'
import type { Application, KnownGoods } from './goodsFormApi'

/** What has been scanned for an organisation, and which of it the gateway has. */
export interface Collected {
  applicant: Applicant
  goods: KnownGoods[]
  /** The applications that were filed. They are what is sent for review. */
  bills: Application[]
  isSaved: boolean
  /** Some were filed, and nobody knows whether they arrived. */
  isUnsure: boolean
}

export const ouGoodsScanned = stored<Collected>('ouGoodsScanned', { in: 'large', until: 'signOut' })
