import { computed, ref, watch } from 'vue'
import { useTexts } from '@/api'
import { chainPageAddress } from '@/chain'
import { kept } from '@/store'
import type { HealthCard, LowArea, PendingArea } from '../assumed'
import { assumed } from '../assumed'
import { contributionChart, type ContributionRow } from '../charts'
import { learnEntries } from '../entries'
import { roleType as storedRole } from '../kept'
import { dashboardPeriods, periodUntilNow } from '../periods'
import { askSection, useSection } from '../useSection'
import { headlines, withoutTotals, type Headlines, type RoleKind } from './kinds'
import { pendings } from './pendings'

type Pending = (typeof pendings)[number]
type Sums = Record<Pending['tapType'], PendingArea[]>

export interface Service {
  activityTypeName: string
  svrQty?: number | null
}
interface Services {
  service: Service[]
  serviceTotal: { svrQty?: number | null }[]
}

/** The figures of a role: six sections that load in parallel, and again whenever the home page says so. */
export function useRoleDashboard(kind: RoleKind, upDateControl: () => number) {
  const t = useTexts('HomePageAPP')
  const roleType = storedRole.get()
  const userFields = { userId: kept.userId.get(), ...(kind.isOfSalesman && { appFirstScreenHeader: 'appFirstScreen' }) }
  const path = (name: string) => `${kind.family}/${name}`
  // Makes a new question whenever the home page says so. While an equal question loads, the old figures stay visible.
  const anew = <T>(make: () => T) =>
    computed(() => {
      upDateControl()
      return make()
    })
  const emptyQuestion = anew(() => ({}))
  const tab = ref<Pending['tapType']>('account')
  const tabQuestion = anew(() => ({ tapType: tab.value }))

  const top = useSection(
    emptyQuestion,
    (_question, signal) => askSection<Headlines>(path('manageHomePage'), userFields, signal),
    'role',
  )
  const low = useSection(
    emptyQuestion,
    (_question, signal) =>
      askSection<LowArea[]>(path('coreLowYield'), { ...userFields, isDtl: false }, signal).then((rows) => rows ?? []),
    'role',
  )
  watch(emptyQuestion, learnEntries, { immediate: true })
  /** A salesperson's totals are loaded at once, for other roles those of the chosen area. */
  const sums = kind.isOfSalesman
    ? useSection(
        emptyQuestion,
        async (_question, signal) => {
          const found = (await askSection<Sums>(path('finance'), { ...userFields, tapType: 'finance' }, signal))!
          return pendings.map(({ tapType, field, ...card }) => ({ ...card, num: found[tapType]?.[0]?.[field] ?? 0 }))
        },
        'role',
      )
    : undefined
  const areas = kind.isOfSalesman
    ? undefined
    : useSection(
        tabQuestion,
        async ({ tapType }, signal) =>
          (await askSection<Partial<Sums>>(path('finance'), { ...userFields, tapType }, signal))?.[tapType] ?? [],
        'role',
      )
  const services = useSection(
    emptyQuestion,
    async (_question, signal): Promise<Service[]> => {
      const found = await askSection<Services | Service[]>(
        path('service'),
        { ...userFields, tapType: 'service' },
        signal,
      )
      if (!kind.isOfSalesman) return (found as Service[] | undefined) ?? []
      const { service, serviceTotal } = found as Services
      return [...service, { activityTypeName: t('total', '合计'), svrQty: serviceTotal[0]?.svrQty }]
    },
    'role',
  )
  const contribution = useSection(emptyQuestion, async (_question, signal) => {
    const found = await askSection<{ sale_total?: ContributionRow[] }>(
      path('contributionHomePage'),
      kind.hasPlainContribution ? {} : { roleType, ...userFields },
      signal,
    )
    return found?.sale_total ?? []
  })
  const health = kind.isOfSalesman
    ? undefined
    : useSection(
        emptyQuestion,
        async (_question, signal) => (await askSection<HealthCard[]>(path(assumed.health), userFields, signal)) ?? [],
      )

  const cards = computed(() =>
    headlines.map((headline) => {
      const found = top.answer.value?.[headline.key]
      const figures = headline.key === 'sale' && roleType === 'salesman' ? withoutTotals(found) : (found ?? {})
      return {
        ...headline,
        title: t(...headline.title),
        figures,
        jumpUrl: top.answer.value && chainPageAddress(headline.page + kind.pages),
      }
    }),
  )
  return {
    t,
    roleType,
    cards,
    top,
    topPeriod: periodUntilNow(top, t),
    low,
    sums,
    areas,
    tab,
    services,
    contribution,
    contributionOption: computed(
      () =>
        contribution.answer.value &&
        contributionChart(t, contribution.answer.value, { isGroup: roleType === 'company' }),
    ),
    health,
    campaigns: path(assumed.campaigns),
    periods: computed(() => dashboardPeriods(undefined, t)),
  }
}
