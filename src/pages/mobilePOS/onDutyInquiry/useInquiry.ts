import { computed, reactive, ref, shallowRef } from 'vue'
import { call } from '@/api'
import { dateText, DEEP_CLONE } from '@/common'
import { usePagedList } from '@/components'
import { useFilterPicks, type FilterSheetOf } from '@/lists'
import { usePage } from '@/platform'
import { boundsOf, periodTabs, useOpenTill, useTillTexts, type OrderRow, type OrderRows, type Period } from '@/pos'
import { useScope } from '@/store'
import { applicationFilters, applicationStates, appliesForReturns, filters, lookBackDays, returnStates, startQuery, type Query } from './filters'

/** A bill, or a sold line of one. */
export type SoldRow = OrderRow & { productCode?: string; productName?: string; specValue?: string; productImage?: string }

const moment = (date: Date | string) => (date ? new Date(date).toISOString() : '')
const periods: Period[] = ['today', 'yesterday', 'last7days', 'last30days']
const periodOf = ({ billDateStart, billDateEnd }: Query) => periods.find((period) => boundsOf(period).join() === [moment(billDateStart), moment(billDateEnd)].join()) ?? ''

const ofPage = ({ billDateStart, billDateEnd, counterIds, counterName }: Query) => ({ billDateStart, billDateEnd, counterIds, counterName })

/** The search over a shop's sales, by bills or by goods. */
export function useInquiry() {
  const page = usePage()
  const t = useTillTexts()
  const text = ref('')
  const isShowdetails = ref<0 | 1>(0)
  /** Days that go on while the page is open; empty for chosen ones. */
  const selectedQuickDate = ref<Period | ''>('last7days')
  const totalAll = shallowRef<Omit<OrderRows, 'items'>>()

  const [usual, ofApplications] = [filters(t), applicationFilters(t)]
  const sheet = reactive({ t, shown: page.shown, filtersOpen: false, draft: startQuery(), query: startQuery(), kind: { filters: usual } })
  const context = { t, scope: useScope(), parameters: {}, options: page.query, defaultStocks: [] }

  const list = usePagedList<SoldRow, object>({
    pageSize: 30,
    query: () => ({ ...sheet.query, ...(selectedQuickDate.value && { billDateStart: selectedQuickDate.value, billDateEnd: '' }), smailBillCodeOrMobileOrMemberCode: text.value, isShowdetails: isShowdetails.value }),
    async fetch({ skip, take, signal }) {
      const { query } = sheet
      const [billDateStart, billDateEnd] = selectedQuickDate.value ? boundsOf(selectedQuickDate.value) : [moment(query.billDateStart), moment(query.billDateEnd)]
      const namesOf = (options: typeof returnStates, chosen: number[]) => options.filter(({ value }) => chosen.includes(value)).map((option) => t(...option.text)).join(',')
      const answer = await call.post<Omit<OrderRows, 'items'> & { items: SoldRow[] | null }>('retailPort', `SdPosOrder/${isShowdetails.value ? 'AppQueryOnDutyDtls' : 'AppQueryOnDuty'}`, {
        ...query, billDateStart, billDateEnd, billTimeStrat: moment(query.billTimeStrat), billTimeEnd: moment(query.billTimeEnd),
        billTime: query.billTimeStrat ? [query.billTimeStrat, query.billTimeEnd].map((date) => dateText(date, 'Y/m/d H:i:s')) : [],
        statusName: namesOf(applicationStates, query.status), refundStatusName: query.refundStatus ? namesOf(returnStates, [query.refundStatus]) : '',
        smailBillCodeOrMobileOrMemberCode: text.value, isShowdetails: isShowdetails.value, skipCount: skip, maxResultCount: take,
      }, { signal })
      totalAll.value = answer
      return { items: answer.items ?? [], totalCount: answer.totalCount }
    },
  })

  Object.assign(sheet, {
    ...useFilterPicks([...usual, ...ofApplications], sheet, context, t),
    resetFilters: () => void (sheet.draft = startQuery()),
    applyFilters() {
      Object.assign(sheet, { query: sheet.draft, filtersOpen: false })
      selectedQuickDate.value = periodOf(sheet.query)
    },
  })
  useOpenTill(() => {
    // After a reload the till knows only now where it stands.
    sheet.query = startQuery()
    if (appliesForReturns()) sheet.kind.filters = [...usual, ...ofApplications]
    return list.refresh()
  })

  const days = computed(() => [sheet.query.billDateStart, sheet.query.billDateEnd].map((date) => (date ? dateText(date, 'm-d') : '…')).join(' – '))
  return {
    t, text, isShowdetails, list, totalAll,
    sheet: sheet as typeof sheet & FilterSheetOf<Query>,
    selectedQuickDate: computed({
      get: () => selectedQuickDate.value,
      set(period) {
        if (period) [sheet.query.billDateStart, sheet.query.billDateEnd] = boundsOf(period).map((date) => new Date(date))
        selectedQuickDate.value = period
      },
    }),
    tabs: computed(() => [...periodTabs(t), ...(selectedQuickDate.value ? [] : [{ value: '' as const, text: days.value }])]),
    /** More is chosen than days and counter, which the page names itself. */
    isFiltered: computed(() => JSON.stringify({ ...startQuery(), ...ofPage(sheet.query) }) !== JSON.stringify(sheet.query)),
    openFilters: () => Object.assign(sheet, { draft: DEEP_CLONE(sheet.query), filtersOpen: true }),
    /** The sales of the whole shop. */
    atEveryCounter: () => Object.assign(sheet.query, { counterIds: [], counterName: '' }),
    /** As far as the back end looks, at every counter. */
    searchWider() {
      Object.assign(sheet.query, { counterIds: [], counterName: '', billDateStart: new Date(new Date().setHours(0, 0, 0, 0) - lookBackDays * 86_400_000), billDateEnd: new Date(boundsOf('today')[1]) })
      selectedQuickDate.value = ''
    },
  }
}
