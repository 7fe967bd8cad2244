import { companyName } from '../world/organisations'
import { areaName } from '../book/requestedShops'
import { groupsOf, type Branch } from '../world/branches'
import { refuse, type Fields, type Request } from '../service'
import type { World } from '../world'
import { percent, periods } from './figures'
import { tallyOf } from './tally'

/** The limit in percent below which an organisation counts as low, and who set it. */
interface Threshold {
  opAreaId: number
  areaName: string
  lowQty: number
  lowNum: number
  modifiedBy: string
  modifiedTime: string
}

const rowOf = (world: World, ouId: number, shops: Branch[]) => {
  const { coreQty, qty, coreNew, newMembers } = tallyOf(world, { shops, ...periods().year })
  return {
    ouId,
    ouName: companyName(ouId),
    opAreaId: shops[0].theatreId,
    areaId: shops[0].areaId,
    areaName: areaName(shops[0].areaId),
    coreMilkQty: coreQty,
    coreMilkProportion: percent(coreQty, qty),
    coreMilkNum: coreNew,
    coreMilkNumProportion: percent(coreNew, newMembers),
  }
}
export type Yield = ReturnType<typeof rowOf>
export const yields = (world: World, shops: Branch[]) =>
  groupsOf(shops, ({ ouId }) => ouId).map(([ouId, own]) => rowOf(world, ouId, own))

/** Without a limit the weaker half of each area is low. */
const middle = (rows: Yield[], field: 'coreMilkProportion' | 'coreMilkNumProportion') =>
  rows.map((row) => row[field] ?? 0).sort((one, other) => one - other)[Math.ceil(rows.length / 2) - 1]
export const thresholds = (world: World, allShops: Branch[]) =>
  world.keep('lowYieldThresholds', () =>
    groupsOf(allShops, ({ theatreId }) => theatreId).map(([opAreaId, shops]): Threshold => {
      const rows = yields(world, shops)
      return {
        opAreaId,
        areaName: areaName(opAreaId),
        lowQty: middle(rows, 'coreMilkProportion'),
        lowNum: middle(rows, 'coreMilkNumProportion'),
        modifiedBy: '周岚',
        modifiedTime: '2026-01-05T02:00:00Z',
      }
    }),
  )

export function changeThresholds({ input, user, world }: Request, allShops: Branch[]) {
  const limits = thresholds(world, allShops)
  const sentRows = [input.updatelist ?? []].flat() as Fields[]
  for (const row of sentRows) {
    if (!limits.some(({ opAreaId }) => opAreaId === Number(row.opAreaId)))
      refuse(`业务地区${row.areaName ?? ''}已不存在`)
    if (![row.lowQty, row.lowNum].every((share) => Number(share) >= 0 && Number(share) <= 100))
      refuse('份额应在0到100之间')
  }
  for (const row of sentRows) {
    const limit = limits.find(({ opAreaId }) => opAreaId === Number(row.opAreaId))!
    if (limit.lowQty === Number(row.lowQty) && limit.lowNum === Number(row.lowNum)) continue
    Object.assign(limit, {
      lowQty: Number(row.lowQty),
      lowNum: Number(row.lowNum),
      modifiedBy: user.userName,
      modifiedTime: new Date().toISOString(),
    })
  }
}

const kinds = {
  low_milk: ['coreMilkProportion', 'lowQty'],
  low_newcustomer: ['coreMilkNumProportion', 'lowNum'],
} as const
const isLow = (row: Yield, limits: Threshold[], kind: keyof typeof kinds) => {
  const [shareField, limitField] = kinds[kind]
  return (
    row[shareField] !== null &&
    row[shareField] <= (limits.find(({ opAreaId }) => opAreaId === row.opAreaId)?.[limitField] ?? 0)
  )
}

/** How many organisations are low, by area. */
export function lowSummary(world: World, shops: Branch[], allShops: Branch[]) {
  const limits = thresholds(world, allShops)
  const rows = yields(world, shops)
  return limits
    .filter(({ opAreaId }) => rows.some((row) => row.opAreaId === opAreaId))
    .map((limit) => {
      const areaRows = rows.filter(({ opAreaId }) => opAreaId === limit.opAreaId)
      return {
        ...limit,
        lowMilkCount: areaRows.filter((row) => isLow(row, limits, 'low_milk')).length,
        lowNewcustomerCount: areaRows.filter((row) => isLow(row, limits, 'low_newcustomer')).length,
      }
    })
}

const ids = (value: unknown) => ([value ?? []].flat() as unknown[]).map(Number)

/** Sorts by the requested field, with "asc" or "desc". */
export function sortedBy<Row extends object>(rows: Row[], isSort: unknown) {
  const [[field, order] = []] = Object.entries((isSort ?? {}) as Record<string, string>)
  if (!field) return rows
  const valueOf = (row: Row) => Number((row as Record<string, unknown>)[field] ?? -Infinity)
  return [...rows].sort((one, other) => (valueOf(one) - valueOf(other)) * (order === 'desc' ? -1 : 1))
}

/** The low organisations. Salesmen have their own list, the others one for each area. */
export function lowOrganisations(world: World, shops: Branch[], allShops: Branch[], input: Fields) {
  const limits = thresholds(world, allShops)
  const [areas, companies] = [ids(input.opAreaId), ids(input.OuIds)]
  const kind = input.coreType === 'low_newcustomer' ? 'low_newcustomer' : 'low_milk'
  const rows = yields(world, shops).filter(
    (row) =>
      isLow(row, limits, kind) &&
      (companies.length
        ? companies.includes(row.ouId)
        : !areas.length || areas.includes(row.areaId) || areas.includes(row.opAreaId)),
  )
  return sortedBy(rows, input.isSort)
}
