import { call } from '@/api'
import { withNumbers } from '../sale/lineDefaults'
import { promotionRequest } from './request'
import type { Returned } from './withPromotionPrices'

interface Question {
  spDellist: object[]
  /** 3 lets the back end take the best promotion for each line. */
  autoSelectOptimalAct: 0 | 3
  /** In an exchange: promotions of the sold order that apply again, and the day as of which they all do. */
  activityInfos?: object[]
  activityDateTime?: string
}

/** The same lines with their promotion prices: as a bare list, or in a record like the one that was sent. */
export async function GetActBalance(question: Question, options: Parameters<typeof call.post>[3] = {}) {
  const request = promotionRequest({ activiteyTypeId: 1, isReplace: true, ...question })
  const answer = await call.post('mcOuPrice', 'SalesPromotion/GetActBalance', request, options)
  const lines = Array.isArray(answer) ? answer : (answer as { spDellist?: unknown } | null)?.spDellist
  return ((lines ?? []) as Returned[]).map(withNumbers)
}
