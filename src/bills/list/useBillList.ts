import type { Text } from '@/api'
import { serverTime } from '@/common'
import { useList, type Filter as ListFilter } from '@/lists'
import { seals } from '../review/status'
import type { BillList, BillListKind, Filter, ListedBill } from './kind'

const day = 86_400_000

/** The states that filters offer: 5 and 6 are not among them. */
export const statusOptions = Object.entries(seals.invSeal)
  .slice(0, 5)
  .map(([code, { name, languageKey }]) => ({ value: Number(code), text: [languageKey, name] as Text }))
const withStatuses = <Q>(filter: Filter<Q>): ListFilter<Q> =>
  filter.kind === 'status' ? { ...filter, kind: 'choice', options: statusOptions } : filter

/** A list of bills, which the inventory service has if the kind says nothing else. `BillListFrame` shows it. */
export function useBillList<Q extends object, Row extends ListedBill, Totals = unknown>({
  remarkSpan,
  ...kind
}: BillListKind<Q, Row, Totals>): BillList<Q, Row, Totals> {
  return useList<Q, Row, Totals>({
    texts: 'inForShopTools',
    service: 'inventoryPort',
    parameters: {},
    ...kind,
    filters: kind.filters.map(withStatuses),
    check(draft, t) {
      if (!remarkSpan) return undefined
      const { remark, from, to, dateName } = remarkSpan
      // An open end means now, an open start no limit.
      const days = (Number(draft[to] || serverTime().getTime()) - Number(draft[from] || 0)) / day
      return draft[remark] && days > 30
        ? t('AccordingToTheRemarks2', `按备注查询，${dateName[1]}跨度不允许超过30天`, t(...dateName))
        : undefined
    },
  })
}
