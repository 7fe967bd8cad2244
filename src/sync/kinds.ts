import { serverTime, TIMEZONE_TRANS } from '@/common'
import type { DownloadTask } from '@/store'
import { EACH_PAGE } from './downloadTaskHelpers'

interface Resource {
  value: string
  name: string
  lang: string
  /** Differs by warehouse, and so does the time of its last download. */
  isOfStock?: boolean
  /** Orders that are counted on this device: their lines are downloaded too, and they aren't deleted for another user. */
  isCounted?: boolean
  /** The first download only goes back this many days, if set. */
  days?: number
}

/** The kinds of data that can be downloaded. Each is stored in the local table of the same name. */
export const downloadResources = [
  { value: 'product', name: '商品资料', lang: '65ProductInfo', isOfStock: true },
  { value: 'commodityClass', name: '商品类目', lang: 'CommodityCategories' },
  { value: 'brand', name: '品牌资料', lang: 'toC_BrandInformation' },
  { value: 'stock', name: '仓库资料', lang: 'repositoryInfo' },
  { value: 'stocktaking', name: '盘点单', lang: 'StockCountList', isOfStock: true, isCounted: true, days: 364 },
  { value: 'uniqueRecord', name: '唯一码档案', lang: 'onlyCode' },
  { value: 'batchRecord', name: '批次档案', lang: 'BatchFile' },
] as const satisfies Resource[]

export type Kind = (typeof downloadResources)[number]['value']

export const resourceOf = (kind: Kind): Resource => downloadResources.find(({ value }) => value === kind)!

export interface Scope {
  /** 0 for all warehouses. */
  stockId: number
  /** The shop of a store user, else 0. */
  shopId: number
}

interface Asked extends Scope {
  ouId: number
  isStoreUser: boolean
  /** When this kind was last downloaded; empty to download everything. */
  date: string
}

type Window = Record<'modifiedDateStart' | 'modifiedDateEnd', string>
type Request = Pick<DownloadTask, 'portSetting' | 'method' | 'httpType' | 'httpParams'>
type Source = (asked: Asked, window: Window) => Request

const get = (method: string, httpParams: DownloadTask['httpParams'] = {}): Request => ({
  portSetting: 'basicPort',
  method,
  httpType: 'get',
  httpParams: { ...httpParams, SkipCount: 0, MaxResultCount: EACH_PAGE },
})
const post = (
  portSetting: DownloadTask['portSetting'],
  method: string,
  httpParams: DownloadTask['httpParams'],
): Request => ({ portSetting, method, httpType: 'post', httpParams: { ...httpParams, MaxResultCount: EACH_PAGE } })

const sources: Record<Kind, Source> = {
  product({ ouId, stockId, shopId, isStoreUser }, window) {
    const params = { ...window, ouId, shopId, skipCount: 0, status: 1, ...(stockId && { stockId }) }
    return isStoreUser
      ? post('invrePort', 'InvAppManagement/QueryProduct', params)
      : post('basicPort', 'SkuManagement/GetProductDetail', { ...params, QueryCount: true })
  },
  commodityClass: () => get('CategoryManagement/GetListByCondition'),
  brand: () =>
    get('BrandManagement/GetListByCondition', {
      BrandCode: '',
      BrandName: '',
      BrandEname: '',
      Status: '',
      SearchKey: '',
      routeName: 'commodityBrand',
    }),
  stock: ({ ouId }, window) =>
    post('basicPort', 'StockManagement/GetRepositoryList', {
      SkipCount: 0,
      areaCode: [],
      containOoss: 0,
      opAreaCode: '',
      opAreaId: [],
      opAreaName: '',
      ouId,
      ouIdArray: [],
      routeName: 'repository',
      searchKey: '',
      sorting: '',
      status: '',
      stockCode: '',
      stockName: '',
      stockTypeId: [],
      stockTypeName: '',
      thirdLogisticsEnabled: '',
      wmsEnabled: '',
      clientType: 1,
      ...window,
    }),
  stocktaking: ({ ouId, stockId }, window) =>
    post('inventoryPort', 'InvStockcountManagement/QueryData', {
      routeName: 'stocktakingOrder',
      BillCode: '',
      CountStatus: [1, 2, 3],
      CreatedBy: [],
      EffectiveTimeEnd: '',
      EffectiveTimeStart: '',
      ManualCode: '',
      OuId: [ouId],
      SkipCount: 0,
      Sorting: '',
      Status: [0, 1, 2, 3, 4],
      StockId: stockId ? [stockId] : [],
      isApp: true,
      ...window,
    }),
  uniqueRecord: ({ ouId }, window) =>
    post('basicPort', 'UniqueCodeManager/GetAll', {
      SkipCount: 0,
      barCode: '',
      inventoryStatus: 0,
      ouId: [ouId],
      productCode: '',
      productUniqueCode: '',
      sBillNo: '',
      skuCode: '',
      stockIds: [],
      ...window,
    }),
  batchRecord: ({ ouId }, window) =>
    post('inventoryPort', 'InvBatchExpirationManagement/PagingBatch', {
      SkipCount: 0,
      barCode: '',
      batchNo: '',
      inDateEnd: '',
      inDateStart: '',
      ouIds: [ouId],
      productCode: '',
      skuCode: '',
      sorting: '',
      status: '-1',
      stockIds: [],
      ...window,
    }),
}

/** An overlap, since changes made while the last download began may be missing in it. */
const overlap = 5 * 60_000

/** The changes since the last download, else everything. */
function windowOf(kind: Kind, date: string): Window {
  const modifiedDateEnd = serverTime().toISOString()
  if (date) return { modifiedDateStart: new Date(Date.parse(date) - overlap).toISOString(), modifiedDateEnd }
  const { days } = resourceOf(kind)
  if (!days) return { modifiedDateStart: '', modifiedDateEnd: '' }
  return { modifiedDateStart: (TIMEZONE_TRANS(-days) as Date).toISOString(), modifiedDateEnd }
}

export const newTask = (kind: Kind, downloadScope: Asked): DownloadTask => ({
  ...sources[kind](downloadScope, windowOf(kind, downloadScope.date)),
  skipCount: 0,
  date: '',
  stockId: downloadScope.stockId,
  shopId: downloadScope.shopId,
})
