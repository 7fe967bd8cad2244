import { call, type PageAnswer } from '@/api'
import { pageFrom, type PageOfRows } from '@/components'

/**
 * Goods aren't marked for codes or batches (`uniqueMgt`, `lotMgt`) where the chain has neither: `Sys0025` or `Sys_batchmanagement` is 0.
 * Only the sandbox has answered so. Else marked goods can't be sold, until `goods/findGoods.ts`, gifts and 换购 ask both settings.
 *
 * Only assumed so far:
 * - `QueryBatchDto` leaves out batches that have expired. Else the till sells them first, without a word: then `goods/enterGoods.ts`
 *   warns of such a batch, and 选择批次 shows its date in red.
 * - `GetPosSoldoutSkuInvQty` counts what waits on hold as left. Else `goods/goodsQuestions.ts` takes it off twice.
 * - `SkuManagement/GetProductDetail` marks services by `isServiceCategory`. Else they look sold out on the page that chooses their size.
 */

/** The question for a list of goods. */
export interface GoodsQuery {
  itemClassList: object[]
  brandID: number
  itemID: number[]
  propertyValueCodeLst: string[]
  propertyId: number
  productIds: number[]
  ShopId: number
  ouID: number
  productNameOrCode: string
  barCode: string
  saleDate: string
  skipCount: number
  maxResultCount: number
}
interface ProductRow {
  productId: number
  productCode: string
  productName: string
  retailPrice: number
  pictureUrl: string
  saleDate?: string
}
export interface SkuRow extends ProductRow {
  skuId: number
  barcode: string
  specName: string
}
interface PackageRow {
  id: number
  packageCode: string
  packageName: string
  price: number
  packageUrl: string
}

const pageOf = <Row>(answer: PageAnswer<Row>, { skipCount: skip, maxResultCount: take }: GoodsQuery) =>
  pageFrom(answer, { skip, take })

/** Not agreed on with the back end yet. Only the sandbox has answered these. */
export const goodsCalls = {
  /** The goods that the shop sells, a row for each product. Some lists name it by its `id`. */
  async products(query: GoodsQuery, signal: AbortSignal): Promise<PageOfRows<ProductRow>> {
    const page = pageOf<ProductRow & { id?: number }>(
      await call.post('mcOuPrice', 'Price/GetPosProductPage', query, { signal }),
      query,
    )
    return { ...page, items: page.items.map((row) => ({ ...row, productId: row.productId ?? row.id })) }
  },
  /** The goods that the shop sells, a row for each colour and size. */
  skus: async (query: GoodsQuery, signal: AbortSignal) =>
    pageOf<SkuRow>(await call.post('mcOuPrice', 'Price/GetPosSkuPage', query, { signal }), query),
  packages: async (query: GoodsQuery, signal: AbortSignal) =>
    pageOf<PackageRow>(await call.post('basicPort', 'BasPackage/GetPageForPos', query, { signal }), query),
}

/** What a counter could still sell of some goods on one day. */
export interface SoldOutRecord {
  id: number
  billCode: string
  createdTime: string
  createdBy: string
  ouName: string
  shopName: string
  counterName: string
  qty: number
  amount: number
}

export const soldOutCalls = {
  /** The records of a counter, the newest first. */
  records: (
    query: { ouId: number; shopId: number; counterId: number; skipCount: number; maxResultCount: number },
    signal?: AbortSignal,
  ) => call.post<PageOfRows<SoldOutRecord>>('retailPort', 'SdSoldout/GetList', query, { signal }),
  record: (id: number) => call.get<SoldOutRecord>('retailPort', 'SdSoldout/Get', { id }),
}

/** A shop's place among those that help each other out. */
export interface CloudScheme {
  tacticId: number
  ouId: number
  shopId: number
}

export const cloudSchemeOf = (shopId: number) =>
  call.get<CloudScheme | null>('inventoryPort', 'InvCloudTacticManagement/GetByShop', { shopId }, { quiet: true })
