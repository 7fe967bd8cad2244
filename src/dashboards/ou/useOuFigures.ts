import { computed, watch } from 'vue'
import { useTexts, type Text } from '@/api'
import { serverTime } from '@/common'
import type { Cost } from '../assumed'
import { contributionChart, penetrationChart, type ContributionRow } from '../charts'
import type { KpiFigure } from '../KpiCard.vue'
import { askSection, useSection } from '../useSection'
import { contributionSpan } from './contributionSpan'
import type { Ou, OuKind } from './kinds'

type Figure = number | string | null
type Row = Partial<Record<string, Figure>>
/** Sales of the core cans, and how many buyers were new. */
interface Cans {
  core_milk_qty?: Row[]
  core_milk__newcustome?: Row[]
}

const entry = (name: string, row: Row | undefined, number: string, fraction: string): KpiFigure => ({
  name,
  number: row?.[number] ?? null,
  fraction: row?.[fraction] ?? null,
})
const rates: [name: Text, field: string][] = [
  [['birthdaysRight', '生日准确率'], 'vipAccuracy'],
  [['weComAdded', '企微添加率'], 'vipBinding'],
  [['membersShare', '会销比'], 'vipSaleRatio'],
  [['cardsActive', '会员卡激活率'], 'isActivate'],
]

/** The figures of one organisation. They are only shown together, so when one request fails, all are loaded again. */
export function useOuFigures(kind: OuKind, ou: () => Ou, upDateControl: () => number) {
  const t = useTexts('HomePageAPP')
  const currentOu = computed(() => {
    upDateControl()
    return { ouId: ou().ouId, ouName: ou().ouName }
  })
  const askFirstRow =
    (path: string) =>
    async ({ ouId }: Ou, signal: AbortSignal) =>
      (await askSection<Row[]>(`Intelligence/${path}`, { OuIds: [ouId] }, signal))?.[0] ?? {}

  const penetration = useSection(
    currentOu,
    async ({ ouId, ouName }, signal) => {
      const rows =
        (await askSection<(Row & { categoryName: string })[]>(
          'Intelligence/infiltrationNew',
          { OuIds: [ouId] },
          signal,
          { isTenants: true },
        )) ?? []
      return {
        ouName,
        rows: rows.map(({ categoryName, ouInfiltration, infiltration }) => ({
          categoryName,
          own: ouInfiltration,
          other: infiltration,
        })),
      }
    },
    'figures',
  )
  const sale = useSection(currentOu, askFirstRow('saleTotalNew'), 'figures')
  const members = useSection(currentOu, askFirstRow('vipAnalysisNew'), 'figures')
  const cans = useSection(
    currentOu,
    async ({ ouId }, signal) => (await askSection<Cans>('Intelligence/coreMilkNew', { OuIds: [ouId] }, signal)) ?? {},
    'figures',
  )
  const cost = kind.isWhole
    ? useSection(
        currentOu,
        async ({ ouId }, signal) =>
          (await askSection<{ rent_cost?: Cost[] }>('Intelligence/costTotalNew', { OuIds: [ouId] }, signal))
            ?.rent_cost?.[0] ?? {},
        'figures',
      )
    : undefined
  const gross = kind.isWhole
    ? useSection(
        currentOu,
        async ({ ouId }, signal) =>
          (
            await askSection<Row[]>('Intelligence/saleGrossTotal', { OuIds: [ouId] }, signal, { isTenants: true })
          )?.[0] ?? {},
      )
    : undefined
  const contribution = useSection(currentOu, async ({ ouId }, signal) => {
    const question = {
      ...contributionSpan(serverTime().getFullYear()),
      OuIds: [ouId],
      saleType: 'month',
      dateType: 'homePage',
    }
    const found = await askSection<{ sale_total?: ContributionRow[] }>(
      'membercontribution/membercontributionNew',
      question,
      signal,
      { isTenants: true },
    )
    return found?.sale_total ?? []
  })

  const together = [sale, members, penetration, cans]
  watch(
    [...together, ...(cost ? [cost] : [])].map(({ failed }) => failed),
    (now, before) => {
      if (now.some((isFailed, index) => isFailed && !before[index]))
        for (const { answer } of together) answer.value = undefined
    },
  )
  const retry = async () =>
    void (await Promise.all([...together, ...(cost ? [cost] : [])].map((section) => section.retry())))
  const asOne = <S extends { retry: () => Promise<void> }>(section: S) => ({ ...section, retry })

  return {
    sale: asOne(sale),
    members: asOne(members),
    penetration: asOne(penetration),
    cans: asOne(cans),
    cost: cost && asOne(cost),
    gross,
    contribution,
    penetrationOption: computed(() => {
      const found = penetration.answer.value
      return found && penetrationChart(found.rows, found.ouName, t('theGroup', '集团'))
    }),
    contributionOption: computed(
      () => contribution.answer.value && contributionChart(t, contribution.answer.value, { hasValues: true }),
    ),
    topDataShow: computed(() => {
      const row = sale.answer.value
      return [
        entry(t('salesToday', '今日销售(万)'), row, 'todayAmount', 'yoyTodayAmount'),
        entry(t('salesThisMonth', '本月销售(万)'), kind.hasMonths ? row : undefined, 'monthAmount', 'yoyMonthAmount'),
        entry(t('salesThisYear', '本年销售(万)'), kind.hasMonths ? row : undefined, 'yearAmount', 'yoyYearAmount'),
      ]
    }),
    vipAnalysisTree: computed(() => {
      const row = members.answer.value
      return [
        entry(t('yearOfMemberYuan', '会员年贡献(元)'), row, 'vipYearSale', 'yoyVipYearSale'),
        entry(t('buyingMembers', '消费会员数'), row, 'saleVipNum', 'yoySaleVipNum'),
        entry(t('newMembers', '新会员数'), row, 'newVipNum', 'yoyNewVipNum'),
      ]
    }),
    pieData: computed(() =>
      rates.map(([name, field]) => ({ name: t(...name), rate: members.answer.value?.[field] ?? null })),
    ),
    coreMilkData: computed(() => {
      const [qty, newcomers] = [cans.answer.value?.core_milk_qty?.[0], cans.answer.value?.core_milk__newcustome?.[0]]
      return [
        {
          ...entry(t('coreCansUnit', '核心罐数（罐）'), qty, 'coreMilkQty', 'yoyCoreMilk'),
          share: qty?.coreMilkProportion ?? null,
        },
        {
          ...entry(t('coreNewUnit', '核心新客（人）'), newcomers, 'coreMilkNum', 'yoyNewcustomerNum'),
          share: newcomers?.coreMilkNumProportion ?? null,
        },
      ]
    }),
  }
}
