import { call, findRow, rowsFrom } from '@/api'
import { backRoomCalls, type StoredGoods } from '@/backRoom'

/** The warehouse that is worked in. */
export interface Place {
  ouId: number
  stockId: number
}

export interface StorageLocation {
  id: number
  locationCode: string
}

/** Goods that have a place. */
export interface Binding {
  id: number
  skuId: number
  locationId: number
  locationCode: string
  barCode: string
  productCode: string
  productName: string
  spec?: string
  retailPrice?: number
}

export interface StoredRow extends StoredGoods {
  /** 0 if the goods have no place. */
  bindingId: number
  skuId: number
}

export function queryLocation({ ouId, stockId }: Place, locationCode: string) {
  const loadLocations = (maxResultCount: number) =>
    call.post<{ items: StorageLocation[] }>(...backRoomCalls.locations, {
      ouIds: [ouId],
      stockIds: [stockId],
      locationCode,
      skipCount: 0,
      maxResultCount,
    })
  return findRow(loadLocations, 1, 'locationCode', locationCode)
}

/** `isMain` isn't filtered: the first place of some goods may be the second of others. */
async function bindings(
  { ouId, stockId }: Place,
  filter: { locationIds: number[] } | { productCode: string; barCodes: string[] },
  maxResultCount = 9999,
) {
  const body = { isMain: null, ouIds: [ouId], stockIds: [stockId], ...filter, skipCount: 0, maxResultCount }
  return rowsFrom<Binding>(await call.post(...backRoomCalls.bindings, body))
}

/** The first goods that a location holds, if any. */
export const queryProductLocation = async (place: Place, locationId: number) =>
  (await bindings(place, { locationIds: [locationId] }, 1))[0] as Binding | undefined

interface StockRow {
  skuId?: number
  barCode: string
  productCode: string
  productName: string
  specValueName?: string
  nowQty: number
  retailPrice: number
}

async function stockOf({ ouId, stockId }: Place, barAndSkuList: string[]) {
  const body = {
    routeName: 'simpleStorageLocation',
    invInventoryType: 1,
    barAndSkuList,
    ouId: [ouId],
    stockId: [stockId],
    skipCount: 0,
    maxResultCount: Math.max(20, barAndSkuList.length),
  }
  return rowsFrom<StockRow>(await call.post(...backRoomCalls.stock, body))
}

/** Each place of the goods with their stock; goods without a place once, so that one sees that they have none. */
function processBills(bound: Binding[], stock: StockRow[]): StoredRow[] {
  const stockRowOf = (barCode: string) => stock.find((row) => row.barCode === barCode)
  const placed = bound.map(({ id, locationCode, retailPrice, spec = '', ...goods }) => ({
    ...goods,
    spec,
    bindingId: id,
    locationCode,
    actualQty: stockRowOf(goods.barCode)?.nowQty ?? 0,
    retailPrice: retailPrice ?? stockRowOf(goods.barCode)?.retailPrice ?? 0,
  }))
  const unplaced = stock.filter(({ barCode }) => !bound.some((binding) => binding.barCode === barCode))
  return [
    ...placed,
    ...unplaced.map((row) => ({
      ...row,
      skuId: row.skuId ?? 0,
      spec: row.specValueName ?? '',
      bindingId: 0,
      locationCode: '-',
      actualQty: row.nowQty,
    })),
  ]
}

/** Where goods lie, and how many of them there are. */
export async function fetchAndProcessBills(place: Place, barCode: string) {
  return processBills(
    ...(await Promise.all([bindings(place, { productCode: '', barCodes: [barCode] }), stockOf(place, [barCode])])),
  )
}

/** The goods at a location. */
export async function goodsAt(place: Place, locationId: number) {
  const boundGoods = await bindings(place, { locationIds: [locationId] })
  return processBills(
    boundGoods,
    boundGoods.length
      ? await stockOf(
          place,
          boundGoods.map(({ barCode }) => barCode),
        )
      : [],
  )
}

export const bindGoods = ({ ouId, stockId }: Place, { id: locationId }: StorageLocation, skuId: number) =>
  call.post(...backRoomCalls.bind, { ouId, stockId, locationId, skuId })
export const unbindGoods = (id: number) => call.delete(...backRoomCalls.unbind, { id })
