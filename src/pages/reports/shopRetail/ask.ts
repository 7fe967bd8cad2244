import { call } from '@/api'
import type { StoreRetailEntry } from '@/reports/bi'
import { asker, mustBeOwn, ownShops } from '@/reports/whose'

// eslint-disable-next-line @typescript-eslint/no-explicit-any -- each part reads its own answer
export type Answer = any

/** The fields of the shop and the month that a part doesn't send. */
export type Without = 'areaId' | 'customerId'

/** Requests the figures of a shop's month. Users who work for a shop or a customer only get those of their own shops. */
export async function askMonth<Result = Answer>(
  method: string,
  { ouId, areaId, shopId, year, month }: StoreRetailEntry,
  signal: AbortSignal,
  { without = [], more = {} }: { without?: Without[]; more?: object } = {},
) {
  await mustBeOwn(shopId)
  const { isCustomer, customerId } = asker()
  const fields = Object.entries({
    ouId,
    areaId,
    shopId,
    year,
    month,
    customerId: isCustomer ? customerId : null,
    ...more,
  })
  return call.post<Result>(
    'retailreport',
    `BiStoreRetailReport/${method}`,
    Object.fromEntries(fields.filter(([name]) => !without.includes(name as Without))),
    { signal },
  )
}

/** Above the month stands how it is doing. */
export const askHeadline = (entry: StoreRetailEntry, signal: AbortSignal) =>
  askMonth('GetShopTargetFirst', entry, signal, {
    without: ['areaId'],
    more: {
      moduleId: 0,
      routeName: 'StoreRetail',
      type: 0,
      dimension: 0,
      orderByType: 0,
      skipCount: 0,
      maxResultCount: entry.maxResultCount,
    },
  })

/** Users who work for a shop or a customer see the ranks of all shops, but only the amounts of their own. */
export async function withoutOthers(rows: { shopId: number; actualPayamount: number | null }[]) {
  const { isStore, isCustomer } = asker()
  if (!isStore && !isCustomer) return rows
  const own = new Set((await ownShops()).map(({ id }) => id))
  return rows.map((row) => (own.has(row.shopId) ? row : { ...row, actualPayamount: null }))
}
