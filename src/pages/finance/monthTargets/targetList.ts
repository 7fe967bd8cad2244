import { call, type Translate } from '@/api'
import type { Fact } from '@/changes'
import { figureText, serverTime } from '@/common'
import { monthFilters, monthTabs, needsShop } from '@/finance'
import type { Found, ListKind } from '@/lists'
import { perUser } from '@/store'
import { entriesOf, type TargetDisplay, type TargetEntry } from './entries'
import type { TargetRecord } from './record'

interface TargetQuery {
  ouIds: number[]
  ouName: string
  opAreaIds: number[]
  shopIds: number[]
  shopName: string
  provinceIds: number[]
  provinceId: number[]
  cityIds: number[]
  years: string
  /** 0 is January. */
  month: number
  brandIds: number[]
  billCode: string
}
export interface TargetRow extends TargetRecord {
  /** The targets that the list shows for this record. */
  columns: TargetEntry[]
}

/**
 * One column for each of the system's targets, however many organisations show it, and one for each that an organisation has
 * defined.
 */
function columnsFor(lists: { targetDisplayList: TargetDisplay[] | null }[]): TargetEntry[] {
  const seenTargetIds = new Set<number>()
  const displays = lists.flatMap(({ targetDisplayList }) => targetDisplayList ?? [])
  return entriesOf(
    displays
      .filter(({ typeId, targetId }) => typeId || (!seenTargetIds.has(targetId) && seenTargetIds.add(targetId)))
      .map((display, seq) => ({ ...display, seq })),
  ).map((entry) => ({
    ...entry,
    // The column has the organisation's own name for the target.
    head: ['', displays.find(({ id }) => id === entry.targetDisplayId)!.targetDisplayName],
  }))
}
const valueOf = (row: TargetRecord, { typeId, key, targetDisplayId }: TargetEntry) =>
  typeId ? row.customMonths?.find((one) => one.targetDisplayId === targetDisplayId)?.targetValue : row[key]
export const figuresOf = (record: TargetRecord, columns: TargetEntry[], t: Translate): Fact[] =>
  columns.map((entry) => ({
    key: entry.key,
    label: t(...entry.head),
    text: figureText(valueOf(record, entry) as number),
  }))

type Saved = Pick<TargetRow, 'ouId' | 'ouName' | 'shopId' | 'shopName'> & { year: number; month: number }
/** Targets are set in advance, shop by shop, so the list switches to those that were just saved. */
export const savedMonth = perUser<Saved | undefined>(() => undefined)

const routeName = 'monthlyShopPerformanceTarget'
export const targetList: ListKind<TargetQuery, TargetRow> = {
  pageKey: routeName,
  isOfShop: true,
  texts: 'Financial',
  pageFields: ['skipCount', 'maxResultCount'],
  query: ({ ouId, ouName, shop }) => ({
    ouIds: [ouId],
    ouName,
    opAreaIds: [],
    shopIds: shop ? [shop.id] : [],
    shopName: shop?.name ?? '',
    provinceIds: [],
    provinceId: [],
    cityIds: [],
    years: String(serverTime().getFullYear()),
    month: 0,
    brandIds: [],
    billCode: '',
  }),
  async ask(body, { signal }) {
    const { ouIds } = body as TargetQuery
    const columns = columnsFor(
      (await call.post<Parameters<typeof columnsFor>[0] | null>(
        'settlementPort',
        'ScTargetDisplay/GetOuTargetDisplayList',
        { ouIds, isDisplayShow: true },
        { signal },
      )) ?? [],
    )
    const answer = await call.post<{ pagedResultDtoList?: Found<TargetRecord> } | null>(
      'settlementPort',
      'ScShopMonthTarget/GetList',
      body,
      { signal },
    )
    const { items, totalCount } = answer?.pagedResultDtoList ?? { items: [] }
    return { items: items?.map((row): TargetRow => ({ ...row, columns })) ?? [], totalCount }
  },
  tabs: monthTabs<TargetQuery>(0),
  get firstTab() {
    return serverTime().getMonth()
  },
  needs: needsShop,
  filters: monthFilters<TargetQuery>(),
  empty: ['noTargets', '这个月还没有目标'],
}
