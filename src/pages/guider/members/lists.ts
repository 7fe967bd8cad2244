import {
  birthdaysWithin,
  detailsPageOf,
  memberListRequest,
  type CustomerRow,
  type MemberListQuery,
} from '@/guider/customers'
import type { ListKind } from '@/lists'

type Kind<Q extends MemberListQuery = MemberListQuery> = ListKind<Q, CustomerRow>
const base = { ...memberListRequest, texts: [...memberListRequest.texts], detail: detailsPageOf, opensFirst: false }
const search: Kind['search'] = [{ field: 'quickName', text: ['search2', '搜索'] }]

export const taggedMembers = (tagList: (string | number)[], svrEmployeeTypeId: number): Kind => ({
  ...base,
  search,
  query: () => ({ tagList, svrEmployeeTypeId, quickName: '' }),
  empty: ['notData', '暂无数据'],
})

export const membersOfGrades = (grades: { id: number; gradeName: string }[], svrEmployeeTypeId = 0): Kind => ({
  ...base,
  search,
  pageSize: 20,
  query: () => ({ gradeList: [], quickName: '', svrEmployeeTypeId }),
  tabs: grades.map(({ id, gradeName }) => ({ text: ['', gradeName], fields: { gradeList: [id] } })),
  detail: (id, _context, row) => `${detailsPageOf(id)}&cardCode=${encodeURIComponent(row?.cardCode ?? '')}`,
  empty: ['NoMemberThisLevel', '该等级，暂无会员用户哦'],
})

/** Calculated for each request, since the date may change. */
const within = (days: number) => ({
  get birthStartTime() {
    return birthdaysWithin(days).birthStartTime
  },
  get birthEndTime() {
    return birthdaysWithin(days).birthEndTime
  },
})

export const birthdays = (svrEmployeeTypeId: number | null): Kind => ({
  ...base,
  query: () => ({ svrEmployeeTypeId, quickName: '' }),
  empty: ['NoMembersBirthday', '无会员生日'],
  tabs: [
    { text: ['thirtyDays', '近1个月'], fields: within(30) },
    { text: ['sevenDays', '近7天'], fields: within(6) },
    { text: ['onTheDay', '当天'], fields: within(0) },
  ],
})
