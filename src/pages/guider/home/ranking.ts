import type { Text } from '@/api'
import { dateText, serverTime } from '@/common'
import { guide } from '@/guider/guide'

export interface RankNumbers {
  shopRankNr: number
  ouRankNr1: number
  opAreaRankNr1: number
  opAreaRankNr2: number
  opAreaRankNr3: number
  generalRankNr: number
}
export interface RankRow extends RankNumbers {
  employeeName?: string
  shopName?: string
  wxAvatar?: string
  score: number
}
export interface Area {
  id: number | ''
  /** 1 to 3, the widest first. */
  levelNo: number
  areaName: string
}
interface Named {
  text: Text
  perssion: string
}
const isOutside = () => guide.record.externalCrmSystemCode === 'bs'

/** The figure that is ranked. */
export type BoardName = 'Fans' | 'Sale' | 'Member'
export const boards = (): (Named & { name: BoardName; column: Text; isMoney?: boolean })[] =>
  [
    {
      name: 'Fans' as const,
      text: ['CharmList', '魅力榜'] as Text,
      perssion: 'guider_mostAttractive',
      column: ['newCustomer', '新增客户'] as Text,
    },
    {
      name: 'Sale' as const,
      text: ['TopSellingList', '销冠榜'] as Text,
      perssion: 'guider_championsLeague',
      column: ['NewSalesRMB', '新增销售额'] as Text,
      isMoney: true,
    },
    {
      name: 'Member' as const,
      text: ['MembershipList', '会员榜'] as Text,
      perssion: 'guider_memberList',
      column: ['addNewMumber', '新增会员'] as Text,
    },
  ].filter(({ name, perssion }) => guide.can(perssion) && !(name === 'Member' && isOutside()))

/** The group within which guides are ranked. */
export type ScopeName = 'Shop' | 'Ou' | 'OPAREA' | 'General'
export const scopes = (): (Named & { name: ScopeName })[] =>
  [
    { name: 'Shop' as const, text: ['Ourstore', '本店'] as Text, perssion: 'guider_ourStatistics' },
    { name: 'Ou' as const, text: ['Ou', '组织'] as Text, perssion: 'guider_organization' },
    { name: 'OPAREA' as const, text: ['area', '地区'] as Text, perssion: 'guider_region' },
    { name: 'General' as const, text: ['WholeCountry', '全国'] as Text, perssion: 'guider_national' },
  ].filter(({ name }) => !(name === 'OPAREA' && isOutside()))

export type PeriodName = 'Today' | 'LastWeek' | 'ThisMonth' | 'All'
export const periods: { name: PeriodName; text: Text }[] = [
  { name: 'Today', text: ['DailyList', '日榜'] },
  { name: 'LastWeek', text: ['WeeklyList', '周榜'] },
  { name: 'ThisMonth', text: ['MonthlyList', '月榜'] },
  { name: 'All', text: ['GeneralList', '总榜'] },
]

/** Four weeks from Monday to Sunday, the oldest first. */
export function recentWeeks(now: Date) {
  const monday = (weeksAgo: number) =>
    new Date(now.getFullYear(), now.getMonth(), now.getDate() - ((now.getDay() + 6) % 7) - weeksAgo * 7)
  return [3, 2, 1, 0].map((weeksAgo) => {
    const first = monday(weeksAgo)
    return { first, last: new Date(first.getFullYear(), first.getMonth(), first.getDate() + 6) }
  })
}
/** The last twelve months, this one first: "2026-12". */
export const recentMonths = (now: Date) =>
  Array.from({ length: 12 }, (_, ago) => dateText(new Date(now.getFullYear(), now.getMonth() - ago, 1), 'Y-m'))

export interface RankQuestion {
  board: BoardName
  scope: ScopeName
  period: PeriodName
  week: number
  month: number
  area?: Area
}

function dateTimeOf({ period, week, month }: RankQuestion, now: Date) {
  if (period === 'Today') return dateText(now, 'Y-m-d')
  if (period === 'LastWeek') return dateText(recentWeeks(now)[week].first, 'Y-m-d')
  return period === 'ThisMonth' ? `${recentMonths(now)[month]}-01` : null
}

/** The query in the format of the service. */
export function rankQuery(question: RankQuestion, now = serverTime()) {
  const { scope, period, area } = question
  const { employeeOuId } = guide.record
  const shopId = guide.shopId ?? 0
  const base = {
    shopId: 0,
    searchType: scope as string,
    searchDateType: period,
    dateTime: dateTimeOf(question, now),
    ouId: 0,
  }
  if (scope === 'Shop') return { ...base, shopId }
  if (scope === 'Ou') return { ...base, ouId: employeeOuId }
  if (scope === 'General') return base
  return {
    ...base,
    shopId,
    searchType: [1, 2, 3].includes(area?.levelNo ?? 0) ? `OPAREA${area!.levelNo}` : '',
    opAreaId: area?.id ?? '',
  }
}

/** The guide's rank within the chosen group. */
export function rankNr(row: RankNumbers, { scope, area }: Pick<RankQuestion, 'scope' | 'area'>) {
  if (scope === 'Shop') return row.shopRankNr
  if (scope === 'Ou') return row.ouRankNr1
  return scope === 'General' ? row.generalRankNr : row[`opAreaRankNr${(area?.levelNo || 1) as 1 | 2 | 3}`]
}
