import { call, rowsFrom } from '@/api'
import type { GoodsSku } from '@/bills/lines'
import type { AddGoodsQuestion } from '@/bills/questions'
import { type PageOfRows } from '@/components'
import { device } from '@/platform'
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

/** Stocktaking goes on in a cellar without a network. */
const isOffline = ({ isLocalDatabase }: AddGoodsQuestion) => !!isLocalDatabase && !device.online

/** The products that the bill's organisations may use. */
export function findProducts(
  config: AddGoodsQuestion,
  { text, mode }: Search,
  { skip, take, signal }: { skip: number; take: number; signal: AbortSignal },
) {
  if (isOffline(config)) return productsOnDevice(text, ousOf(config.httpParams), skip, take)
  return call.post<PageOfRows<Product>>(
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
    { signal },
  )
}

/** All colours and sizes of a product, with the stock of the bill's warehouse. */
export async function findSkus(config: AddGoodsQuestion, product: Product): Promise<GoodsSku[]> {
  if (isOffline(config)) return skusOnDevice(product.id)
  const { outStockId, inStockId, filerJson, pointTime } = config.httpParams
  return rowsFrom<GoodsSku>(
    await call.post('basicPort', 'SkuManagement/GetProductDetail', {
      productId: product.id,
      andOuIdList: ousOf(config.httpParams),
      stockId: outStockId || inStockId || undefined,
      filerJson,
      pointTime,
      Status: config.status === undefined ? 1 : (config.status ?? -1),
      QueryCount: false,
      SkipCount: 0,
      MaxResultCount: 999,
    }),
  )
}
