import { stored } from '@/platform'

/** The shops of one organisation whose sales a report is about. */
export interface ReportPlace {
  ouId: number
  ouName: string
  /** The ids, as texts. */
  shopIds: string[]
  /** The names, in the same order. */
  shopNames: string[]
  /** Whether the organisation has more shops than these. If so, only the first ones were taken. */
  isPart?: boolean
}

/**
 * The criteria that a report passes to its criteria page, and gets back from it. Each page leaves fields that it doesn't
 * know unchanged.
 */
export interface Criteria extends ReportPlace {
  startTime?: string
  endTime?: string
  showStartTime?: string
  showEndTime?: string
  /** The period, and its kind. */
  time?: string
  selectTime?: string
  /** The report to open with the new criteria, and how many pages "back" closes there. */
  backUrl?: string
  backNumber?: number
  from?: number
}
export const storeQueryCriteriaData = stored<Criteria>('storeQueryCriteriaData', { in: 'session', until: 'signOut' })

/** The organisation for which a dashboard has opened a report. With the value 2 the criteria can't be changed. */
export const homePageDataXy = stored<{
  isHomePage?: boolean
  ouId?: number
  ouName?: string
  goWho?: number
  formSalesMan?: boolean
}>('homePageDataXy', { in: 'session', until: 'signOut' })
