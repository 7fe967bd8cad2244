import { call, type Text } from '@/api'
import type { SegmentRow } from '@/guider/requests'

/** One way to divide the members: its number in the request, and how the result is drawn. */
export interface Report {
  byType: number
  title: Text
  form: 'bars' | 'ring' | 'columns'
}

/** The reports of each tab. */
export const reports: Report[][] = [
  [
    { byType: 1, title: ['lifeCycle', '生命周期'], form: 'bars' },
    { byType: 2, title: ['membershipTime', '入会时长'], form: 'ring' },
    { byType: 3, title: ['memberSex', '性别'], form: 'bars' },
    { byType: 4, title: ['memberAge', '年龄'], form: 'ring' },
    { byType: 5, title: ['memberGrade', '会员等级'], form: 'ring' },
    { byType: 6, title: ['memberBirthdays', '会员生日'], form: 'columns' },
  ],
  [
    { byType: 7, title: ['customerUnitPrice', '客单价'], form: 'ring' },
    { byType: 8, title: ['favouriteCategory', '品类'], form: 'bars' },
    { byType: 9, title: ['favouriteBrand', '品牌'], form: 'bars' },
  ],
]

const makeQuery = (byType: number) => ({
  byType,
  skipCount: 0,
  dtlId: 0,
  maxResultCount: 999_999_999,
  svrEmployeeTypeId: 0,
})
const makeAsker = (name: string) => async (byType: number) =>
  (await call.post<SegmentRow[] | null>('wx', `GuiderV2MemberService/${name}`, makeQuery(byType))) ?? []
export const askSummary = makeAsker('GetMemberListBySerReport')
export const askDetails = makeAsker('GetMemberListBySerReportDetail')

const colours = [
  '#488DFD',
  '#04CB94',
  '#F7981D',
  '#7180C2',
  '#FAD43B',
  '#7A79FF',
  '#8AE38F',
  '#FF85C0',
  '#6AACFC',
  '#FC9186',
]
export const colourOf = (place: number) => (place < 4 * colours.length ? colours[place % colours.length] : undefined)
