import { call } from '@/api'
import type { PageOfRows } from '@/components'
import type { ChosenDays } from '@/lists'
import { hasMembers } from '@/reports/bi'
import { askOfShops, utcBounds } from '@/reports/question'
import type { Organisation, PlaceQuery } from '@/reports/whose'

export type Level = 'area' | 'shop' | 'clerk'

/** A kind of target. A kind that the retailer has defined has a marker, and its request uses another number. */
export interface TargetKind {
  id: number
  isCustom: string | number
  /** Still shown when another organisation doesn't offer this target. */
  name?: string
}
export interface TargetQuestion extends PlaceQuery {
  level: Level
  days: ChosenDays
  kind: TargetKind
  amontType: number
  /** Shows each organisation's rows separately, with one organisation open. Areas always work like this. */
  byCompany: boolean
  openOuId?: number
}

/**
 * The fields that both requests share: for the totals and for the rows. It is assumed that `opAreaIds` also narrows the list
 * of clerks: otherwise an area would show the clerks of all areas.
 */
function sharedFields({ days, kind: { id, isCustom }, opAreaIds, shopIds, amontType }: TargetQuestion) {
  const [startTime, endTime] = utcBounds(days)
  return {
    opAreaIds,
    shopIds,
    amontType,
    startTime,
    endTime,
    searchType: isCustom ? 0 : id,
    targetDisplayId: isCustom ? id : 0,
    isCustom,
  }
}
const service = 'RptScPerformanceManagement'

export interface Totals {
  sumTarget: number
  finishedShopCount: number
  finishedShopRate: number
  incompleteShopCount: number
  incompleteShopRate: number
}
export const askTotals = (question: TargetQuestion, signal: AbortSignal) => {
  const { ouIds, ouName, opAreaName, shopName } = question
  return askOfShops<Totals | null>(
    'scre',
    `${service}/GetAreaShopPerformanceSumTotal`,
    { ouIds, ouName, opAreaName, shopName, ...sharedFields(question) },
    signal,
  )
}

export interface TargetRow {
  opAreaId?: number
  opAreaName?: string
  shopId?: number
  shopName?: string
  employeeName?: string
  successRate?: number
  saleTarget?: number
  finishedPerformanceAmount?: number
  incompletePerformanceAmount?: number
  finishedShopCount?: number
  finishedShopRate?: number
  incompleteShopCount?: number
  incompleteShopRate?: number
  contributeRate?: number
}
const rowsOf: Record<Level, { path: string; moreFields: object }> = {
  area: { path: `${service}/GetAreaShopPerformanceList`, moreFields: { operType: 2 } },
  shop: { path: `${service}/GetAreaShopPerformanceList`, moreFields: { operType: 3 } },
  clerk: { path: 'RptScPerformanceEmpManagement/GetEmpPerformanceList', moreFields: {} },
}
/** The organisations whose rows are shown: the open one, or all chosen ones. If only one is chosen, it is open. */
export const companiesShown = ({
  level,
  byCompany,
  ouIds,
  openOuId = ouIds.length === 1 ? ouIds[0] : 0,
}: TargetQuestion) => (level === 'area' || byCompany ? [openOuId].filter(Boolean) : ouIds)

export async function askRows(
  question: TargetQuestion,
  { skip, take, signal }: { skip: number; take: number; signal: AbortSignal },
): Promise<PageOfRows<TargetRow>> {
  const ouIds = companiesShown(question)
  if (!ouIds.length) return { items: [], totalCount: 0 }
  const { path, moreFields } = rowsOf[question.level]
  const { items, totalCount } =
    (await askOfShops<Partial<PageOfRows<TargetRow>> | null>(
      'scre',
      path,
      { ouIds, ...sharedFields(question), ...moreFields, skipCount: skip, maxResultCount: take },
      signal,
    )) ?? {}
  return { items: items ?? [], totalCount: totalCount ?? 0 }
}

/** The chosen organisations that still exist, in their order. */
export async function askCompanies({ ouIds }: Pick<TargetQuestion, 'ouIds'>, signal: AbortSignal) {
  const { items } = await call.get<{ items?: Organisation[] }>(
    'basicPort',
    'OuManagement/GetOusByTypePage',
    { skipCount: 0, maxResultCount: 999_999, OuType: 2 },
    { signal },
  )
  return ouIds.flatMap((ouId) => items?.find(({ id }) => Number(id) === ouId) ?? [])
}

interface Display {
  id: number
  targetId: number
  typeId?: string | number | null
  targetDisplayName: string
}
/**
 * The kinds of target that the organisations offer. The usual ones are listed once; without a member system there is only the
 * sales target.
 */
export async function askKinds(
  { ouIds }: Pick<TargetQuestion, 'ouIds'>,
  signal: AbortSignal,
): Promise<Required<TargetKind>[]> {
  const [withMembers, companies] = await Promise.all([
    hasMembers(),
    call.post<{ targetDisplayList?: Display[] }[] | null>(
      'settlementPort',
      'ScTargetDisplay/GetOuTargetDisplayList',
      { ouIds, isDisplayShow: true },
      { signal },
    ),
  ])
  const displays: Display[] = []
  for (const display of (companies ?? []).flatMap(({ targetDisplayList }) => targetDisplayList ?? [])) {
    if (display.typeId || !displays.some(({ targetId }) => targetId === display.targetId)) displays.push(display)
  }
  return displays
    .filter(({ targetId }) => withMembers || targetId === 1)
    .map(({ id, targetId, typeId, targetDisplayName }) => ({
      name: targetDisplayName,
      id: typeId ? id : targetId,
      isCustom: typeId || '',
    }))
}
