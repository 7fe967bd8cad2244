import type { Translate } from '@/api'
import { chartOf, facingOf, type ChartSeries } from '@/reports/shown'

type Figure = number | string | null

/** One month of the members' contribution. */
export interface ContributionRow {
  monthDate: string
  vipCount?: Figure
  memberContribution?: Figure
  averageContribution?: Figure
}

/** Buyers, sales per buyer, and the group's value for comparison. For the group itself, the sales per buyer are left out. */
export function contributionChart(t: Translate, rows: ContributionRow[], { isGroup = false, hasValues = false } = {}) {
  const valuesOf = (key: keyof ContributionRow) => rows.map((row) => row[key] ?? null)
  const unit = (text: string) => (hasValues ? { valueUnit: text } : {})
  const series: ChartSeries[] = [
    {
      name: t('buyingMember', '消费会员'),
      kind: 'column',
      color: '#2391ff',
      values: valuesOf('vipCount'),
      barWidth: rows.length > 8 ? 14 : 18,
      ...unit(t('unitPeople', '人')),
    },
    ...(isGroup
      ? []
      : [
          {
            name: t('membersContribution', '会员贡献'),
            color: '#FDC101',
            isCount: true,
            values: valuesOf('memberContribution'),
            ...unit(t('unitYuan', '元')),
          },
        ]),
    {
      name: t('groupsMean', '集团均值'),
      color: isGroup ? '#FDC101' : '#6c97fd',
      isCount: true,
      isDashed: true,
      values: valuesOf('averageContribution'),
    },
  ]
  return chartOf(
    rows.map(({ monthDate }) => monthDate),
    series,
    { inView: hasValues ? 6 : 12 },
  )
}

export interface Penetration {
  categoryName: string
  own?: Figure
  other?: Figure
}
/** The share of buyers for each category, with the group it is compared with. */
export const penetrationChart = (rows: Penetration[], ownName: string, otherName: string) =>
  facingOf(
    rows.map(({ categoryName }) => categoryName),
    { name: ownName, color: '#2391ff', values: rows.map(({ own }) => own ?? null) },
    { name: otherName, color: '#91CB74', values: rows.map(({ other }) => other ?? null) },
  )
