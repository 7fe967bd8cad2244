import { onScopeDispose, reactive } from 'vue'
import { patch } from '@/common'
import { tellFailure, type PageOfRows } from '@/components'
import type { BlockState } from './useBlocks'

const pageSize = 10

/** The tables that rows open below themselves, page by page. They are kept as long as the rows, so that "back" finds them unchanged. */
export function useRowsBelow<Row extends object>(
  askRows: (row: Row, page: { skip: number; take: number; signal: AbortSignal }) => Promise<PageOfRows<Row>>,
) {
  const tables = new WeakMap<Row, BlockState<Row>>()
  const requests = new AbortController()
  onScopeDispose(() => requests.abort())

  function of(row: Row) {
    const known = tables.get(row)
    if (known) return known
    const table = reactive({
      isOpen: false,
      rows: [],
      hasMore: false,
      loading: false,
      failed: undefined,
    }) as BlockState<Row>
    tables.set(row, table)
    return table
  }
  async function load(row: Row, skip: number) {
    const table = of(row)
    if (table.loading) return
    patch(table, { loading: true, failed: undefined })
    try {
      const { items, totalCount } = await askRows(row, { skip, take: pageSize, signal: requests.signal })
      table.rows = [...table.rows.slice(0, skip), ...items]
      table.hasMore = table.rows.length < totalCount
    } catch (error) {
      if (requests.signal.aborted) return
      table.failed = error
      tellFailure(error)
    } finally {
      table.loading = false
    }
  }
  return {
    of,
    toggle(row: Row, isOpen: boolean) {
      of(row).isOpen = isOpen
      if (isOpen) void load(row, 0)
    },
    more: (row: Row) => load(row, of(row).rows.length),
  }
}
