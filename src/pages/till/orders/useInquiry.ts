import { computed, reactive, ref, shallowRef } from 'vue'
import { call } from '@/api'
import { dateText, DEEP_CLONE, isSameJson, patch, serverTime } from '@/common'
import { usePagedList } from '@/components'
import { daysOf, trimmed, useFilterPicks, wholeDays, type ChosenDays, type FilterSheetOf, type Period } from '@/lists'
import { usePage } from '@/platform'
import { useOpenTill, useTillTexts } from '@/pos/counter'
import type { OrderRow, OrderRows } from '@/pos/orders'
import { orderOfReceipt } from '@/pos/returns'
import { useScanner } from '@/scan'
import { todayOnline, useScope } from '@/store'
import {
  applicationFilters,
  applicationStates,
  appliesForReturns,
  filters,
  oldest,
  returnStates,
  startQuery,
  type Query,
} from './filters'

/** A bill, or a sold line of one. */
export type SoldRow = OrderRow & {
  productCode?: string
  productName?: string
  specValue?: string
  productImage?: string
}

const moment = (date: Date | string) => (date ? new Date(date).toISOString() : '')
const periods: Period[] = ['today', 'yesterday', 'last7days', 'last30days']
/** The name of the chosen days, or the days themselves. */
function chosenDaysOf({ billDateStart, billDateEnd }: Query): ChosenDays {
  const days = [billDateStart, billDateEnd].map(moment).join()
  return (
    periods.find((period) => daysOf(period, serverTime()).map(moment).join() === days) ??
    wholeDays(billDateStart, billDateEnd)
  )
}

const fieldsOnPage = ({ billDateStart, billDateEnd, counterIds, counterName }: Query) => ({
  billDateStart,
  billDateEnd,
  counterIds,
  counterName,
})

/** The search over a shop's sales, by bills or by goods. */
export function useInquiry() {
  const page = usePage()
  const t = useTillTexts()
  const searchText = ref('')
  const isShowdetails = ref<0 | 1>(0)
  const selectedQuickDate = ref<ChosenDays>('last7days')
  /** Opens the order with the number that was searched for, when this shop's list doesn't have it. */
  const orderElsewhere = shallowRef<() => unknown>()

  const [saleFilters, returnApplicationFilters] = [filters(t), applicationFilters]
  const sheet = reactive({
    t,
    shown: page.isShown,
    filtersOpen: false,
    draft: startQuery(),
    query: startQuery(),
    kind: { filters: saleFilters },
  })
  const context = { t, scope: useScope(), parameters: {}, options: page.query, defaultStocks: [] }

  const list = usePagedList<SoldRow, object, Omit<OrderRows, 'items'>>({
    pageSize: 30,
    query: () => ({
      ...sheet.query,
      billDateStart: selectedQuickDate.value,
      billDateEnd: '',
      smailBillCodeOrMobileOrMemberCode: searchText.value,
      isShowdetails: isShowdetails.value,
      day: todayOnline.value,
    }),
    async fetch({ skip, take, signal }) {
      const { query } = sheet
      const [billDateStart, billDateEnd] = daysOf(selectedQuickDate.value, serverTime()).map(moment)
      const namesOf = (options: typeof returnStates, chosen: number[]) =>
        options
          .filter(({ value }) => chosen.includes(value))
          .map((option) => t(...option.text))
          .join(',')
      const answer = await call.post<(Omit<OrderRows, 'items'> & { items: SoldRow[] | null }) | null>(
        'retailPort',
        `SdPosOrder/${isShowdetails.value ? 'AppQueryOnDutyDtls' : 'AppQueryOnDuty'}`,
        {
          ...query,
          billDateStart,
          billDateEnd,
          billTimeStrat: moment(query.billTimeStrat),
          billTimeEnd: moment(query.billTimeEnd),
          billTime: query.billTimeStrat
            ? [query.billTimeStrat, query.billTimeEnd].map((date) => dateText(date, 'Y/m/d H:i:s'))
            : [],
          statusName: namesOf(applicationStates, query.status),
          refundStatusName: query.refundStatus ? namesOf(returnStates, [query.refundStatus]) : '',
          smailBillCodeOrMobileOrMemberCode: searchText.value,
          isShowdetails: isShowdetails.value,
          skipCount: skip,
          maxResultCount: take,
        },
        { signal },
      )
      orderElsewhere.value = undefined
      if (searchText.value && !skip && !answer?.items?.length)
        void orderOfReceipt(searchText.value).then((open) => signal.aborted || (orderElsewhere.value = open))
      return { items: answer?.items ?? [], totalCount: answer?.totalCount ?? 0, totals: answer ?? undefined }
    },
  })

  Object.assign(sheet, {
    ...useFilterPicks([...saleFilters, ...returnApplicationFilters], sheet, context, startQuery),
    resetFilters: () => void (sheet.draft = startQuery()),
    applyFilters() {
      patch(sheet, { query: trimmed(sheet.draft, sheet.kind.filters), filtersOpen: false })
      selectedQuickDate.value = chosenDaysOf(sheet.query)
    },
  })
  useOpenTill(() => {
    // After a reload, the till's shop and counter are only known now.
    sheet.query = startQuery()
    if (appliesForReturns()) sheet.kind.filters = [...saleFilters, ...returnApplicationFilters]
    return list.refresh()
  })

  const scanner = useScanner(({ code }) => void (searchText.value = code), { enableFeedback: false })

  function chooseDays(days: ChosenDays) {
    const [billDateStart, billDateEnd] = daysOf(days, serverTime())
    patch(sheet.query, { billDateStart, billDateEnd })
    selectedQuickDate.value = days
  }
  return {
    t,
    searchText,
    isShowdetails,
    list,
    totalAll: list.totals,
    orderElsewhere,
    sheet: sheet as typeof sheet & FilterSheetOf<Query>,
    selectedQuickDate: computed({ get: () => selectedQuickDate.value, set: chooseDays }),
    periods,
    openScan: scanner.initNativeScan,
    /** The customer is at the counter with the goods and their receipt. */
    hasReceipt: page.query.text('hasReceipt') === '1',
    /** Whether there are filters beside days and counter, which the page names itself. */
    isFiltered: computed(() => !isSameJson({ ...startQuery(), ...fieldsOnPage(sheet.query) }, sheet.query)),
    openFilters() {
      // The page may have been open overnight: then today is another day.
      const [billDateStart, billDateEnd] = daysOf(selectedQuickDate.value, serverTime())
      patch(sheet, { draft: { ...DEEP_CLONE(sheet.query), billDateStart, billDateEnd }, filtersOpen: true })
    },
    /** The sales of the whole shop. */
    atEveryCounter: () => patch(sheet.query, { counterIds: [], counterName: '' }),
    /** Searches every counter, as far back as the back end allows. */
    searchWider() {
      patch(sheet.query, { counterIds: [], counterName: '' })
      chooseDays(wholeDays(oldest(), serverTime()))
    },
  }
}
