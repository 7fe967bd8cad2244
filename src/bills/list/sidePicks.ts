import type { Text } from '@/api'
import type { ListContext, PickFilter } from '@/lists'
import { ouRequest, type SelectRequest, type SelectRow } from '@/select'

/** Where a list's record keeps one side's organisations and warehouses. */
interface SideFields<Q> {
  ou: keyof Q
  ouName: keyof Q
  stock: keyof Q
  stockName: keyof Q
}

interface Rules<Q> {
  fields: SideFields<Q>
  /** Keys of the select page, and the labels. */
  ou: { key: string; label: Text; isLocked?: (context: ListContext) => boolean }
  stock: {
    key: string
    label: Text
    isLocked?: (context: ListContext) => boolean
    needs?: (query: Q, context: ListContext) => Text | undefined
    /** The request, without `multiple`, which every list adds. */
    request: (query: Q, context: ListContext) => SelectRequest
  }
  /** The organisations follow the chosen warehouses. */
  ouFollows?: (context: ListContext) => boolean
}

const ids = (rows: SelectRow[], field = 'id') => rows.map((row) => row[field])
const names = (rows: SelectRow[], field: string) => [...new Set(rows.map((row) => row[field]))].join(',')

/** The two filters of one side. Choosing organisations empties its warehouses. */
export function sidePicks<Q>({ fields, ou, stock, ouFollows }: Rules<Q>): [PickFilter<Q>, PickFilter<Q>] {
  const changes = (record: Partial<Record<keyof Q, unknown>>) => record as Partial<Q>
  return [
    {
      kind: 'pick',
      ...ou,
      ids: fields.ou,
      names: fields.ouName,
      request: () => ouRequest(ou.key, { multiple: true }),
      take: (rows) =>
        changes({
          [fields.ou]: ids(rows),
          [fields.ouName]: names(rows, 'ouName'),
          [fields.stock]: [],
          [fields.stockName]: '',
        } as never),
    },
    {
      kind: 'pick',
      ...stock,
      ids: fields.stock,
      names: fields.stockName,
      request: (query, context) => ({ ...stock.request(query, context), multiple: true }),
      take(chosen, context) {
        const { ouId, ouName } = context.scope
        // The filter begins with the shop's own warehouse, whose record lacks the organisation, so it is added here.
        const rows = chosen.map((row): SelectRow => (row.ouId ? row : { ...row, ouId, ouId_OuName: ouName }))
        return changes({
          [fields.stock]: ids(rows),
          [fields.stockName]: names(rows, 'stockName'),
          ...(ouFollows?.(context) && { [fields.ou]: ids(rows, 'ouId'), [fields.ouName]: names(rows, 'ouId_OuName') }),
        } as never)
      },
    },
  ]
}
