import type { Text } from '@/api'
import { statusText } from '@/bills/review'
import { creatorFilter, type PickFilter } from '@/lists'
import type { SelectRow } from '@/select'

/** A filter for several records, or none: the query gets their ids, the sheet their names. */
export const pickFilter = <Q>(
  key: string,
  label: Text,
  [ids, names]: [ids: keyof Q, names: keyof Q],
  [value, name]: [string, string],
  request: PickFilter<Q>['request'],
): PickFilter<Q> => ({
  kind: 'pick',
  key,
  label,
  ids,
  names,
  request,
  take: (rows: SelectRow[]) =>
    ({ [ids]: rows.map((row) => row[value]), [names]: rows.map((row) => row[name]).join(',') }) as Partial<Q>,
})

/**
 * Filters for the users who have created and approved a document. `params` selects the listed users, since some of them have
 * left the company.
 */
export const userFilters = <
  Q extends { creatorIds: number[]; creatorNames: string; checkIds: number[]; checkerNames: string },
>(
  params?: Record<string, unknown>,
): PickFilter<Q>[] => [
  creatorFilter<Q>({ field: 'checkIds', names: 'checkerNames', label: ['checker', '审核人'], params }),
  creatorFilter<Q>({ field: 'creatorIds', names: 'creatorNames', label: ['creator', '创建人'], params }),
]

/**
 * The tabs of the chain's documents. The first level is whether anything was created from a document already, the second is
 * its state, up to `last`. A change of the first tab begins with all states.
 */
export function progressTabs(last: number) {
  const states = Array.from({ length: last + 1 }, (_, status) => ({
    text: [statusText(status).languageKey ?? '', statusText(status).name] as Text,
    fields: { statuses: [status] },
  }))
  const parts = [{ text: ['all', '全部'] as Text, fields: {} }, ...states]
  return [
    { text: ['notGenerated', '未生成'] as Text, fields: { businessStatuses: [0] }, parts },
    { text: ['generated', '已生成'] as Text, fields: { businessStatuses: [4] }, parts },
    { text: ['all', '全部'] as Text, fields: {}, parts },
  ]
}
