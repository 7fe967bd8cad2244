import { stored } from '@/platform'

/** Whose sales a report is about: shops of one organisation. */
export interface ReportPlace {
  ouId: number
  ouName: string
  /** As texts. */
  shopIds: string[]
  /** In the same order. */
  shopNames: string[]
  /** The organisation has more: only the first of them were taken. */
  isPart?: boolean
}

/** What a report hands to its criteria page and takes back from it. Who doesn't know a field leaves it as it is. */
export interface Criteria extends ReportPlace {
  startTime?: string
  endTime?: string
  showStartTime?: string
  showEndTime?: string
  /** The period of an inquiry, and its kind. */
  time?: string
  selectTime?: string
  /** The report to open with the new criteria, and how many pages its own way back is. */
  backUrl?: string
  backNumber?: number
  from?: number
}
export const storeQueryCriteriaData = stored<Criteria>('storeQueryCriteriaData', { in: 'session', until: 'signOut' })

/** For which organisation a dashboard has opened an inquiry. From one that says 2 there is no way to the criteria. */
export const homePageDataXy = stored<{
  isHomePage?: boolean
  ouId?: number
  ouName?: string
  goWho?: number
  formSalesMan?: boolean
}>('homePageDataXy', { in: 'session', until: 'signOut' })
