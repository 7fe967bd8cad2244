import { call, rowsFrom, withLists } from '@/api'
import type { GoodsSku } from '@/bills/lines'
import type { AddGoodsQuestion } from '@/bills/questions'
import { type PageOfRows } from '@/components'
import { isDownloaded, onlineOrLocal } from '@/localdb'
import { productsOnDevice, skusOnDevice } from './deviceGoods'

export interface Product {
  id: number
  productCode: string
  productName: string
  mainPicture?: string
  brandId?: number
}

export interface Search {
  text: string
  /** 1 for a barcode, 2 for a product. */
  mode: 1 | 2
}

const ousOf = ({ outOuId, inOuId }: AddGoodsQuestion['httpParams']) => [
  ...new Set([outOuId, inOuId].filter(Boolean).map(Number)),
]

/** The products that the bill's organisations may use. */
export function findProducts(
  config: AddGoodsQuestion,
  { text, mode }: Search,
  { skip, take, signal }: { skip: number; take: number; signal: AbortSignal },
) {
  const loadOnline = (quiet: boolean) =>
    call.post<PageOfRows<Product>>(
      'basicPort',
      'ProductManagement/GetListByCondition',
      {
        ouIdList: ousOf(config.httpParams),
        matchAllOuIds: config.httpParams.matchAllOuIds,
        status: config.status === undefined ? 1 : config.status,
        productCode: '',
        productName: '',
        productNameOrCode: '',
        sorting: '',
        skuBarCode: mode === 1 ? text : '',
        searchKey: mode === 2 ? text : '',
        isContansMainPicture: true,
        ...config.asked,
        skipCount: skip,
        maxResultCount: take,
      },
      { signal, quiet },
    )
  if (!config.isLocalDatabase) return loadOnline(false)
  return onlineOrLocal(
    async () => withLists(await loadOnline(true), 'items'),
    () => productsOnDevice(text, ousOf(config.httpParams), skip, take),
    async ({ items }) => items.length > 0 && (await isDownloaded('product')),
  )
}

/** All colours and sizes of a product, with the stock of the bill's warehouse. */
export async function findSkus(config: AddGoodsQuestion, product: Product): Promise<GoodsSku[]> {
  const { outStockId, inStockId, filerJson, pointTime } = config.httpParams
  const body = {
    productId: product.id,
    andOuIdList: ousOf(config.httpParams),
    stockId: outStockId || inStockId || undefined,
    filerJson,
    pointTime,
    Status: config.status === undefined ? 1 : (config.status ?? -1),
    QueryCount: false,
    SkipCount: 0,
    MaxResultCount: 999,
  }
  const loadOnline = async (quiet: boolean) =>
    rowsFrom<GoodsSku>(await call.post('basicPort', 'SkuManagement/GetProductDetail', body, { quiet }))
  if (!config.isLocalDatabase) return loadOnline(false)
  return onlineOrLocal<GoodsSku[]>(
    () => loadOnline(true),
    () => skusOnDevice(product.id),
    async (found) => found.length > 0 && (await isDownloaded('product')),
  )
}
