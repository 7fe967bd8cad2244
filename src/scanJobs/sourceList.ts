import { showError, rowsFrom, type Text, type PageAnswer } from '@/api'
import type { BillListKind, Filter } from '@/bills/list'
import { FLOAT_CALC } from '@/common'
import { BlockedError, type PageOfRows } from '@/components'
import { pageAddress } from '@/platform'
import { scansInShop, scanWarehouse } from '@/scan'
import { ownStocks, stockPick } from './filters'
import { scanSums } from './jobTables'
import type { ListedSource, ListQuery, ScanKind } from './kind'

/** How far a bill has come on this device. */
export const scanStatuses: { text: Text; color: 'orange' | 'blue' | 'green' | undefined }[] = [
  { text: ['all', '全部'], color: undefined },
  { text: ['notScanned', '未扫描'], color: undefined },
  { text: ['scanning', '扫描中'], color: 'blue' },
  { text: ['waitsToBeSubmitted', '待提交'], color: 'orange' },
]
const scanStatusOf = (counted: number, wanted: number, isPartly: boolean) =>
  isPartly ? 2 : !counted ? 1 : counted < wanted ? 2 : 3

type SourceRow = Omit<ListedSource, 'id'>

/** The list of the bills that wait for somebody with a scanner. */
export function sourceList(kind: ScanKind): BillListKind<ListQuery, ListedSource, unknown, PageAnswer<SourceRow>> {
  const { list, work, codeName } = kind
  const { warehouse, statuses, statusField = 'businessStatus', idField = 'id' } = list
  const [from, to] = list.dates
  const filters: Filter<ListQuery>[] = [
    { kind: 'dates', label: ['AuditTime', '审核时间'], from, to },
    {
      ...stockPick(warehouse.id, warehouse.name, ['warehouse', '仓库'], !!warehouse.isList),
      required: !warehouse.isOptional,
      isLocked: () => !warehouse.isFree,
    },
    ...(list.filters ?? []),
    {
      kind: 'choice',
      label: ['scanStatus', '扫描状态'],
      field: 'scanStatus',
      options: scanStatuses.map(({ text }, value) => ({ value, text })),
    },
  ]
  const names = filters.map((filter) => (filter.kind === 'pick' ? String(filter.names) : ''))

  return {
    url: list.url,
    service: list.service,
    pageSize: list.pageSize ?? 999,
    isWhole: !list.hasOnePage,
    isKept: true,
    pageFields: list.pageFields ?? ['skipCount', 'maxResultCount'],
    query({ ouId, ouName }) {
      const initialQuery = list.query(ouId, ouName)
      return { ...initialQuery, businessStatus: [initialQuery.businessStatus].flat()[0], scanStatus: 0 }
    },
    // Fields that only the device knows are not sent.
    sentFields(query) {
      const initialQuery = list.query(0, '')
      const sentFields = Object.fromEntries(
        Object.entries(query).filter(([name]) => name !== 'scanStatus' && !names.includes(name)),
      )
      return {
        ...sentFields,
        businessStatus: Array.isArray(initialQuery.businessStatus) ? [query.businessStatus] : query.businessStatus,
      }
    },
    presets(query, context) {
      const { stockId, stockName } = scanWarehouse()
      // Without a warehouse the list would show all warehouses' bills.
      if (scansInShop() && !stockId) throw new BlockedError(['shopWithoutStock', '当前用户没有仓库'], 'back', 'lock')
      Object.assign(query, {
        [warehouse.id]: warehouse.isList ? [stockId].filter(Boolean) : stockId,
        [warehouse.name]: stockName,
      })
      if (list.filters || warehouse.isFree) ownStocks().then((stocks) => (context.defaultStocks = stocks), showError)
    },
    async rows(answer, query): Promise<PageOfRows<ListedSource>> {
      const sums = await scanSums(work)
      const rows = rowsFrom(answer)
        .filter(list.isFree ?? Boolean)
        .map((row): ListedSource => {
          const id = Number(row[idField])
          const { counted = 0, submission = '' } = sums.get(id) ?? {}
          const receivedQty = list.received?.(row) ?? 0
          const wanted = Math.max(FLOAT_CALC.subtract(Number(row.qty || row.outQty || row.invQty) || 0, receivedQty), 0)
          // Submitted counts belong to their bill, not to this job.
          const countedInJob = submission === 'done' ? 0 : counted
          const isPartly = !!list.isPartly?.(row)
          return {
            ...row,
            id,
            counted: countedInJob,
            wanted,
            isPartly,
            scanStatus: scanStatusOf(countedInJob, wanted, isPartly),
          }
        })
      const items = rows.filter((row) => !query.scanStatus || row.scanStatus === query.scanStatus)
      return { items, totalCount: items.length }
    },
    tabs: statuses.map(([businessStatus, text]) => ({ text, fields: { businessStatus } })),
    search: list.search,
    filters,
    detail: (id, _context, row) =>
      pageAddress(`${kind.route}Detail`, {
        id,
        [codeName]: row?.[codeName] ?? '',
        qty: row?.wanted ?? 0,
        scanStatus: row?.scanStatus ?? 0,
        businessStatus: row?.[statusField] || (codeName === 'billNo' ? 1 : 0),
        manualCode: row?.manualCode ?? '',
        remark: row?.remark ?? '',
        between: row && list.between(row),
        ...(row?.saleOuId !== undefined && { saleOuId: row.saleOuId }),
        // Bills of wholesale name their warehouse in `stockId`, whatever field their list is filtered by.
        stockId: row?.[warehouse.id] ?? row?.stockId ?? 0,
        stockName: row?.[warehouse.name] ?? row?.stockName ?? '',
        ...(kind.isLong && { checkTime: row?.checkTime ?? '' }),
      }),
    opensFirst: false,
  }
}
