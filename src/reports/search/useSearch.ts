import { pick } from '@/common'
import { computed } from 'vue'
import { useTexts } from '@/api'
import type { ChosenDays } from '@/lists'
import { pageAddress, usePage } from '@/platform'
import { daysSearched, searchPeriodFields, searchParams, searchShowVal, type SearchFields } from './search'

/** One line of the active filters: the field with the name, and the fields that are cleared with it. */
const lines: [name: keyof SearchFields, ...others: (keyof SearchFields)[]][] = [
  ['theaterGeneralManager'],
  ['marketLeader'],
  ['customerIdName', 'customerIds'],
  ['areaParentIdName', 'areaParentIds', 'opAreaIds', 'opAreaIdsName'],
  ['opAreaIdsName', 'opAreaIds'],
  ['shopName', 'shopIds'],
  ['productNameOrCode'],
  ['categoryName', 'categoryIds'],
  ['brandName', 'brandIds'],
  ['seasonNames', 'seasonIds'],
  ['colorNames', 'colorIds'],
  ['sizeNames', 'sizeIds'],
  ['propertyValueName', 'propertyValueIds'],
  ['specValueName', 'specValueIds'],
  ['productIdName', 'productIds'],
  ['barCode'],
]

interface Asked {
  days?: ChosenDays
  ouIds: number[]
  ouName: string
}

/** Connects a report with its search page. `initialFilters` are the filters that the report begins with, and `periods` are those that the report offers itself. */
export function useSearch<F extends Partial<SearchFields>>({
  route,
  type,
  initialFilters,
  periods,
  currentQuestion,
  change,
}: {
  route: string
  type: string
  initialFilters: F
  periods?: readonly ChosenDays[]
  currentQuestion: () => Asked & NoInfer<F>
  change: (changes: Partial<NoInfer<F>> & { days?: ChosenDays }) => void
}) {
  const { onShow, openWith } = usePage()
  const t = useTexts('ReportQuery')
  const names = Object.keys(initialFilters) as (keyof F & keyof SearchFields)[]
  const filtersOf = (fields: Partial<SearchFields>) =>
    Object.fromEntries(names.map((name) => [name, fields[name] ?? initialFilters[name]])) as Partial<F>
  onShow(() => searchParams.take((found) => change({ ...filtersOf(found), days: daysSearched(found, periods) })))
  return {
    openSearch() {
      const { days, ouIds, ouName } = currentQuestion()
      return openWith(
        searchShowVal,
        { ...filtersOf(currentQuestion()), ...searchPeriodFields(days ?? 'today') },
        pageAddress(route, { params: { type, ouId: ouIds, ouName } }),
      )
    },
    narrowings: computed(() => {
      const filters = currentQuestion() as Partial<SearchFields>
      const { shopStatus } = filters
      const statusNarrowing = {
        text: `${t('shopStatus', '店铺状态')} ${shopStatus ? t('Enable', '启用') : t('Disable', '停用')}`,
        remove: () => change({ shopStatus: initialFilters.shopStatus } as Partial<F>),
      }
      const otherNarrowings = lines
        .filter(([name]) => filters[name])
        .map((fields) => {
          const fieldsToClear = fields.filter((field): field is keyof F & keyof SearchFields => field in initialFilters)
          return {
            text: String(filters[fields[0]]),
            remove: () => change(pick(initialFilters, fieldsToClear) as Partial<F>),
          }
        })
      return 'shopStatus' in initialFilters && shopStatus !== initialFilters.shopStatus
        ? [statusNarrowing, ...otherNarrowings]
        : otherNarrowings
    }),
  }
}
