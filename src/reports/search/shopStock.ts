import { call } from '@/api'
import { pick } from '@/common'
import type { ChosenDays } from '@/lists'
import { asker } from '../whose/asker'
import { utcBounds } from '../question/bounds'
import { emptySearch, type SearchFields } from './search'
import type { Organisation } from '../whose/useOrganisation'

/** The filters of the reports on the stock of shops. */
const stockFilters = [
  'theaterGeneralManager',
  'marketLeader',
  'customerIds',
  'customerIdName',
  'areaParentIds',
  'areaParentIdName',
  'opAreaIds',
  'opAreaIdsName',
  'shopStatus',
  'shopIds',
  'shopName',
  'productNameOrCode',
  'categoryIds',
  'categoryName',
  'colorIds',
  'colorNames',
  'sizeIds',
  'sizeNames',
  'barCode',
] as const
export type StockFilters = Pick<SearchFields, (typeof stockFilters)[number]>
export const noStockFilters = (): StockFilters => ({ ...pick(emptySearch(), stockFilters), shopStatus: 1 })

/** Converts the filters into the fields of their services. */
export const stockFields = ({
  theaterGeneralManager,
  marketLeader,
  customerIds,
  opAreaIds,
  areaParentIds,
  shopIds,
  productNameOrCode,
  categoryIds,
  colorIds,
  sizeIds,
}: StockFilters) => ({
  zoneManager: theaterGeneralManager,
  marketManager: marketLeader,
  customerIds,
  provinceList: opAreaIds,
  availableBusinessZones: areaParentIds,
  shopIds,
  productNameOrCode,
  categoryIds,
  colorIds,
  sizeIds,
})
/** Converts the fields of the services back into filters. */
export const stockFiltersOf = ({
  zoneManager,
  marketManager,
  provinceList,
  availableBusinessZones,
  ...same
}: Record<string, unknown>) => ({
  ...same,
  theaterGeneralManager: zoneManager,
  marketLeader: marketManager,
  opAreaIds: provinceList,
  areaParentIds: availableBusinessZones,
})
export function stockPeriodFields(days: ChosenDays) {
  const [queryStarTime, queryEndTime] = utcBounds(days)
  return { queryStarTime, queryEndTime }
}
/** The fields that say whose shops are meant. */
export const shopsLock = { shop: 'shopIds', customer: 'customerIds' }

/** The chosen organisations, with the name of the first one. */
export const ouFields = (chosen: Organisation[]) => ({
  ouIds: chosen.map(({ id }) => id),
  ouName: (chosen[0]?.ouName ?? '') + (chosen.length > 1 ? `+${chosen.length - 1}` : ''),
})

/** The shop and its customer, for the questions of users who work in a shop. For all others it is empty, and their filters apply. */
export function useOwnShop() {
  const { isStore, shop } = asker()
  let ownShopFields: Promise<{ shopIds?: number[]; customerIds?: number[] }> | undefined
  return () =>
    (ownShopFields ??= !isStore
      ? Promise.resolve({})
      : call
          .get<{ shopId: number; customerId: number }>('sale', 'SaleFollowBI/GetShopDetails', { shopId: shop?.id })
          .then(
            ({ shopId, customerId }) => ({ shopIds: [shopId], customerIds: customerId ? [customerId] : [] }),
            (error) => {
              ownShopFields = undefined
              throw error
            },
          ))
}

/** A page of shops, from an answer with or without a total. Without a total, more rows are expected as long as pages are full. */
export const pageOfHeads = <Head>(
  { items, totalCount }: { items?: Head[] | null; totalCount?: number },
  { skip, take }: { skip: number; take: number },
) => ({
  items: items ?? [],
  totalCount: totalCount ?? (items?.length === take ? Infinity : skip + (items?.length ?? 0)),
})
