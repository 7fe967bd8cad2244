import { call, type Translate } from '@/api'
import { getUTCEnd, getUTCStart, serverTime } from '@/common'
import type { Found } from '@/lists'

/** A customer in a list: a member, or somebody who only follows the chain. */
export interface CustomerRow {
  /** 0 for a customer who is no member. */
  id: number
  customerId?: number
  memberName?: string | null
  nickName?: string | null
  remark?: string | null
  portraitUrl?: string
  headimgUrl?: string
  /** In a list of fans: the member record of a fan, and the names in the messenger. */
  memberId?: number
  openId?: string
  unionId?: string
  cardCode?: string
  birthMonth?: number
  birthDay?: number
  expendLastTime?: string
  externalUserid?: string
}

/** The query for the guide's customers. Pages are counted from 1. */
export interface MemberListQuery {
  onlyMember?: boolean
  svrEmployeeTypeId?: number | null
  quickName: string
  gradeList?: number[]
  tagList?: (string | number)[]
  birthStartTime?: string
  birthEndTime?: string
  sorting?: string
  isGetFriend?: boolean
  isGetAboutToExpireIntegral?: boolean
  /** 1 for those who aren't friends of the guide yet, 0 for those who are. */
  onlineStatus?: 0 | 1 | null
  /** A segment of the customers' analysis. */
  byType?: number | null
  dtlId?: number
  mbGroupIdList?: number[]
  filterShop?: boolean
  expendAmount?: Bounds | null
  billCount?: Bounds | null
  expendTime?: Bounds | null
  memberIntergral?: Bounds | null
  joinMemberTime?: Bounds | null
}
/** A range of values; either end may be open. */
export interface Bounds {
  startValue: number | string | null
  endValue: number | string | null
}

/** The query for followers of the chain. */
export interface FanSearchQuery {
  searchTxt: string
  /** 1 male, 2 female, 0 unknown. */
  sex: number[]
  adAreaLevel1: string
  adAreaLevel2: string
  adAreaLevel3: string
  subscribeTime: string
  subscribeTimeBegin?: string
  subscribeTimeEnd?: string
  tags: unknown[]
}
export const allFansQuery = (): FanSearchQuery => ({
  searchTxt: '',
  sex: [],
  adAreaLevel1: '',
  adAreaLevel2: '',
  adAreaLevel3: '',
  subscribeTime: '',
  tags: [],
})
export const fanListRequest = {
  service: 'wx',
  isOfUser: true,
  url: 'GuiderV2FanService/Search',
  pageFields: ['skipCount', 'maxResultCount'],
} as const

export const memberListRequest = {
  service: 'wx',
  isOfUser: true,
  url: 'GuiderV2MemberService/GetMemberListBySerEmployee',
  pageFields: ['skipCount', 'maxResultCount'],
  isNumbered: true,
  texts: ['guider', 'guider_member'],
} as const

/** Members with a birthday within this many days from today. */
export const birthdaysWithin = (days: number) => ({ birthStartTime: getUTCStart(0), birthEndTime: getUTCEnd(days) })

export const askMembers = (
  query: Partial<MemberListQuery> & { skipCount: number; maxResultCount: number },
  options?: { quiet?: boolean; signal?: AbortSignal },
) => call.post<Found<CustomerRow>>('wx', memberListRequest.url, query, options)

/** A customer without any name still needs a text in lists. */
export const nameOf = ({ memberName, nickName }: Pick<CustomerRow, 'memberName' | 'nickName'>, t: Translate) =>
  memberName || nickName || t('namelessCustomer', '客户')

export const detailsPageOf = (id: number) => `/pages/guider/memberDetails/memberDetails?details=${id}`

/** "12月25日", without the year. */
export const birthdayText = ({ birthMonth, birthDay }: Pick<CustomerRow, 'birthMonth' | 'birthDay'>, t: Translate) =>
  birthMonth ? t('dayOfMonth', '{0}月{1}日', birthMonth, birthDay) : ''

/** Days until the next birthday, which may be next year's. */
export function daysUntil(
  { birthMonth = 1, birthDay = 1 }: Pick<CustomerRow, 'birthMonth' | 'birthDay'>,
  now = serverTime(),
) {
  const today = new Date(now.getFullYear(), now.getMonth(), now.getDate())
  const next = new Date(now.getFullYear(), birthMonth - 1, birthDay)
  if (next < today) next.setFullYear(next.getFullYear() + 1)
  return Math.round((next.getTime() - today.getTime()) / 86_400_000)
}
