import { computed, reactive, shallowRef } from 'vue'
import { call, GET_SYSTEM_PARAM, useTexts } from '@/api'
import { SET_DECIMAL_PLACES } from '@/common'
import { usePagedList } from '@/components'
import { toast, usePage } from '@/platform'
import { ouRequest, stockRequest, usePicks } from '@/select'
import { useScope } from '@/store'
import { periods } from './periods'

interface StatementKind {
  title: [key: string, text: string]
  method: string
  /** What only this one is asked with. */
  question: { RouteName: string; billTypeid: number[]; isSku?: false }
}

/** Which way the goods of a statement went. */
export const statements: Record<'in' | 'out', StatementKind> = {
  in: {
    title: ['inStatement', '入库统计'], method: 'InvInReportManagement',
    question: { RouteName: 'receiptQueryReport', billTypeid: [1, 2, 3, 4, 5], isSku: false },
  },
  out: {
    title: ['outStatement', '出库统计'], method: 'InvOutReportManagement', question: { RouteName: 'issueQueryReport', billTypeid: [1, 2, 3, 4, 5, 6] },
  },
}

export interface StatementRow {
  id: number
  billCode: string
  billTypeName?: string
  stockName?: string
  effectiveTime?: string
  createdTime?: string
  qty: number
  payAmount: number
}

interface Answer {
  pagedResultDtoList: { items: StatementRow[]; totalCount: number }
  totalDto?: { billCount?: number; qty?: number; payAmount?: number }
}

/** The bills that have moved the stock of one warehouse, with what they come to together. */
export function useStatement({ method, question }: StatementKind) {
  const { onShow } = usePage()
  const t = useTexts('Report')
  const scope = useScope()
  const own = () => ({
    ouId: [scope.ouId], ouName: scope.ouName,
    stockId: scope.shop ? [scope.shop.stockId!] : ([] as number[]), stockName: scope.shop?.stockName ?? '',
  })
  const state = reactive({ tab: 0, place: own(), draft: own(), filtersOpen: false })
  const total = shallowRef<Answer['totalDto']>({})
  const decimals = shallowRef<Record<string, string | undefined>>({})
  /** The time that the shown rows cover: the next ones are asked for with the same. */
  let period = periods[0].of(new Date())

  const rows = usePagedList<StatementRow, object>({
    pageSize: 50,
    query: () => ({ tab: state.tab, ...state.place }),
    async fetch({ skip, take, signal }) {
      if (!state.place.stockId.length) return { items: [], totalCount: 0 }
      if (!skip) period = periods[state.tab].of(new Date())
      const answer = await call.post<Answer>('invrePort', `${method}/QueryByBill`, {
        moduleId: 0, ...question, effectiveTimeStart: period[0], effectiveTimeEnd: period[1], ...state.place,
        isBillCount: true, billCode: '', productCode: '', sorting: '', skipCount: skip, maxResultCount: take,
      }, { signal })
      total.value = answer.totalDto ?? {}
      return answer.pagedResultDtoList
    },
  })

  const { pick } = usePicks({
    outOu: ([{ id, ouName }]) => Object.assign(state.draft, { ouId: [id], ouName, stockId: [], stockName: '' }),
    outStock: ([{ id, stockName }]) => Object.assign(state.draft, { stockId: [id], stockName }),
  })
  const isLocked = (key: 'outOu' | 'outStock') => scope.isStore || (scope.isCustomer && key === 'outOu')

  async function getParasByCodes() {
    decimals.value = await GET_SYSTEM_PARAM({ ouId: scope.ouId })
  }
  const written = (places: string) => (value: unknown) =>
    SET_DECIMAL_PLACES(Number(value ?? 0), decimals.value[places] || undefined, decimals.value.Sys0009 || undefined)

  void getParasByCodes().catch(console.error)
  onShow(rows.refresh)

  return {
    t, rows, total, isLocked,
    state,
    needsStock: computed(() => !state.place.stockId.length),
    qty: written('Sys0001'),
    amount: written('Sys0006'),

    openMoreSearch: () => Object.assign(state, { draft: { ...state.place }, filtersOpen: true }),
    goSelect(key: 'outOu' | 'outStock') {
      if (isLocked(key)) return
      if (key === 'outOu') return pick(ouRequest(key))
      return pick(stockRequest(key, { RouteName: question.RouteName, OuIdList: state.draft.ouId, containOoss: 1 }, { contactControl: true }))
    },
    reset: () => void (state.draft = own()),
    confirm() {
      if (!state.draft.stockId.length) return toast(t('Warehouse_cant_be_empty', '仓库不能为空!'))
      Object.assign(state, { place: { ...state.draft }, filtersOpen: false })
    },
  }
}
