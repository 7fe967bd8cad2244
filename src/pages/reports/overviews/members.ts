import { type Translate, call } from '@/api'
import { AMONTDECIMAL } from '@/common'
import type { ChosenDays } from '@/lists'
import { biBounds } from '@/reports/bi'
import { chartOf, ringOf, type Figure } from '@/reports/shown'

interface Point {
  name: string
  value: number
}
type Graphs = Partial<
  Record<
    'memberSalesGraph' | 'nonMemberSalesGraph' | 'daySalesGraph' | 'monthSalesGraph' | 'newMembersGraph',
    Point[] | null
  >
>
/** The number of members and fans, and how many of them are new: today, yesterday, this month and the month before. */
type Heads = Partial<
  Record<'memberQty' | 'fanQty' | `${'new' | 'preNew'}${'Member' | 'Fan'}Qty${'' | 'Month'}`, number>
>
/** Amounts and bills of members and of other customers, with their shares in percent. */
type Shares = Partial<Record<`${'member' | 'nonMember'}${'Payamount' | 'BillCount'}${'' | 'Core'}`, number>>
export interface MemberCentre {
  id: number
  ouName: string
}
const ask = async <Answer>(method: string, query: object, signal: AbortSignal) =>
  (await call.get<Answer | null>('report', `CrmHomeStatManagement/${method}`, query, { signal })) ?? ({} as Answer)

/** The organisations that hold the members of shops. */
export const askCentres = async () =>
  (await call.get<MemberCentre[] | null>('basicPort', 'OuManagement/GetMemberData')) ?? []
export const askHeadCount = ({ id }: MemberCentre, signal: AbortSignal) =>
  ask<Heads>('GetHeadCount', { memberCenterId: id }, signal)
export const askShares = ({ centre, days }: { centre: MemberCentre; days: ChosenDays }, signal: AbortSignal) =>
  ask<Shares>('GetSalesMemberByDay', { ...biBounds(days), MemberCenterId: centre.id }, signal)
export const askNewMembers = ({ centre, days }: { centre: MemberCentre; days: ChosenDays }, signal: AbortSignal) =>
  ask<Graphs>('GetNewMemberGraph', { ...biBounds(days), MemberCenterId: centre.id }, signal)

/** The last seven days, or six months. */
const trends = {
  days: { method: 'GetSalesByDay', Top: 7, total: 'daySalesGraph' },
  months: { method: 'GetSalesByMonth', Top: 6, total: 'monthSalesGraph' },
} as const
export type Trend = keyof typeof trends
export const askTrend = ({ centre, by }: { centre: MemberCentre; by: Trend }, signal: AbortSignal) =>
  ask<Graphs>(trends[by].method, { MemberCenterId: centre.id, Top: trends[by].Top }, signal)

const valuesOf = (points?: Point[] | null) => (points ?? []).map(({ value }) => value)
export const trendOf = (graphs: Graphs, by: Trend, t: Translate) =>
  chartOf(
    (graphs.memberSalesGraph ?? []).map(({ name }) => name),
    [
      { name: t('MemberPayamount', '会员销售额'), values: valuesOf(graphs.memberSalesGraph) },
      { name: t('NonMemberPayamount', '非会员销售额'), values: valuesOf(graphs.nonMemberSalesGraph) },
      { name: t('Payamount1', '总销售额'), values: valuesOf(graphs[trends[by].total]) },
    ],
    { inView: trends[by].Top },
  )
export const newMembersChart = ({ newMembersGraph }: Graphs, t: Translate) =>
  chartOf(
    (newMembersGraph ?? []).map(({ name }) => name.slice(0, 10)),
    [{ name: t('memberNum1', '会员数'), values: valuesOf(newMembersGraph), kind: 'column' }],
    { minInterval: 1 },
  )

/** Members and other customers: by amounts, or by bills. */
export const shareOf = (sums: Shares, by: 'amount' | 'bills', t: Translate) =>
  ringOf(
    by === 'amount'
      ? [
          { name: t('Transactionamountofmembers', '会员成交额'), value: sums.memberPayamount ?? 0 },
          { name: t('Nonmembertransactionamount', '非会员成交额'), value: sums.nonMemberPayamount ?? 0 },
        ]
      : [
          { name: t('Numberofofmembers', '会员成交单数(笔)'), value: sums.memberBillCount ?? 0 },
          { name: t('Numberofnonmembers', '非会员成交单数(笔)'), value: sums.nonMemberBillCount ?? 0 },
        ],
    { inOrder: true },
  )
export const shareFigures = (sums: Shares | undefined, by: 'amount' | 'bills', t: Translate): Figure[] => {
  const withShare = (text: string, share?: number) => (sums ? `${text} ${Number(AMONTDECIMAL(share ?? 0))}%` : text)
  return by === 'amount'
    ? [
        {
          text: withShare(t('Transactionamountofmembers', '会员成交额'), sums?.memberPayamountCore),
          value: sums?.memberPayamount,
          unit: t('element', '元'),
        },
        {
          text: withShare(t('Nonmembertransactionamount', '非会员成交额'), sums?.nonMemberPayamountCore),
          value: sums?.nonMemberPayamount,
        },
      ]
    : [
        {
          text: withShare(t('Numberofofmembers', '会员成交单数(笔)'), sums?.memberBillCountCore),
          value: sums?.memberBillCount,
        },
        {
          text: withShare(t('Numberofnonmembers', '非会员成交单数(笔)'), sums?.nonMemberBillCountCore),
          value: sums?.nonMemberBillCount,
        },
      ]
}

/** The number of members and new members, with those of the last period. */
export const headFigures = (heads: Heads | undefined, t: Translate): { title: string; figures: Figure[] }[] =>
  (
    [
      ['Member', 'memberQty', t('members', '会员')],
      ['Fan', 'fanQty', t('fans', '粉丝')],
    ] as const
  ).map(([who, totalField, title]) => ({
    title,
    figures: [
      { text: t('inTotal', '总数'), value: heads?.[totalField] },
      { text: t('newToday', '今日新增'), value: heads?.[`new${who}Qty`] },
      { text: t('newYesterday', '昨日新增'), value: heads?.[`preNew${who}Qty`] },
      { text: t('newThisMonth', '本月新增'), value: heads?.[`new${who}QtyMonth`] },
      { text: t('newLastMonth', '上月新增'), value: heads?.[`preNew${who}QtyMonth`] },
    ],
  }))
