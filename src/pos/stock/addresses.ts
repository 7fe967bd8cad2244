import { call, remember, ReportedError, type PageAnswer } from '@/api'
import { pageFrom, type PageOfRows } from '@/components'

/**
 * Goods are assumed not to be marked for codes or batches (`uniqueMgt`, `lotMgt`) if the chain doesn't use these, that
 * is, if `Sys0025` or `Sys_batchmanagement` is 0. Only the sandbox has confirmed that. Otherwise marked goods can't be
 * sold, until `goods/findGoods.ts`, gifts and 换购 check both settings.
 *
 * Further assumptions:
 * - `QueryBatchDto` leaves out batches that have expired. Otherwise the till sells them first, without a warning. In
 *   that case `goods/enterGoods.ts` has to warn of such a batch, and 选择批次 has to show its date in red.
 * - `GetPosSoldoutSkuInvQty` includes pieces in orders on hold. Otherwise `goods/goodsQuestions.ts` subtracts them
 *   twice.
 * - `SkuManagement/GetProductDetail` marks services by `isServiceCategory`. Otherwise they look sold out on the page
 *   that chooses their size.
 * - `isGifProduct` of goods means that they have gifts. Otherwise no gifts are offered, until `noteGifts` requests them
 *   for each line.
 * - `SalesPromotion/GetActBalance` with `autoSelectOptimalAct` 0 leaves the promotions as the cashier has chosen them.
 * - A notice of changed prices has `activityName`, `effectiveStart` and `effectiveEnd`. Otherwise the notice names
 *   nothing, and 活动商品 has to be opened.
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

/** A row of a list; some name the product by its `id`. */
type Row = SkuRow & { id?: number; mainPicture?: string }

/** The question for the first record of all goods. */
const anyRecord = {
  barCode: '',
  productCode: '',
  productName: '',
  SearchKey: '',
  sorting: '',
  productId: 0,
  brandId: [] as number[],
  categoryId: [] as number[],
  commodityTagIds: [],
  propertyCodes: [],
  propertyId: [],
  excludeSkuIds: [],
  status: 1,
  queryCount: true,
  isContainsImage: true,
  SkipCount: 0,
  MaxResultCount: 1,
}
/** A page of the goods' own records, a row for each colour and size. */
async function records(asked: Partial<typeof anyRecord> & { ouId: number }, signal?: AbortSignal) {
  const question = { ...anyRecord, ...asked }
  const answer = await call.post<PageAnswer<Row>>('basicPort', 'SkuManagement/GetProductDetail', question, { signal })
  const page = pageFrom(answer, { skip: question.SkipCount, take: question.MaxResultCount })
  return { ...page, items: page.items.map((row) => ({ ...row, pictureUrl: row.mainPicture ?? '' })) }
}
/** The first record of a product, kept because a menu is shown anew after each sale. */
const recordOf = remember((product: { ouId: number; productId: number }) => records(product))

/** Stands in for a list that the back end answers with 404. Products that are asked for by their ids are shown without a size. */
async function fromRecords(query: GoodsQuery, signal: AbortSignal, bySku: boolean): Promise<PageOfRows<Row>> {
  const { ouID: ouId, brandID, productIds, productNameOrCode: text } = query
  if (!bySku && productIds.length) {
    const found = await Promise.all(productIds.map((productId) => recordOf({ ouId, productId })))
    const items = found
      .flatMap((page) => page.items)
      .filter(({ productName, productCode }) =>
        `${productName} ${productCode}`.toLowerCase().includes(text.toLowerCase()),
      )
      .map((row) => ({ ...row, specName: '' }))
    return { items, totalCount: items.length }
  }
  const asked = { ouId, productId: productIds[0] ?? 0, brandId: brandID ? [brandID] : [], categoryId: query.itemID }
  return records(
    { ...asked, SearchKey: text, SkipCount: query.skipCount, MaxResultCount: query.maxResultCount },
    signal,
  )
}

async function listed(path: string, query: GoodsQuery, signal: AbortSignal, bySku = false) {
  try {
    return pageOf<Row>(await call.post('mcOuPrice', path, query, { signal, quiet: true }), query)
  } catch (error) {
    if (!(error instanceof ReportedError && error.status === 404)) throw error
    return fromRecords(query, signal, bySku)
  }
}

/** Not agreed on with the back end yet. Only the sandbox has answered these. */
export const goodsCalls = {
  /** The goods that the shop sells, a row for each product. */
  async products(query: GoodsQuery, signal: AbortSignal): Promise<PageOfRows<ProductRow>> {
    const page = await listed('Price/GetPosProductPage', query, signal)
    return { ...page, items: page.items.map((row) => ({ ...row, productId: row.productId ?? row.id })) }
  },
  /** The goods that the shop sells, a row for each colour and size. */
  skus: (query: GoodsQuery, signal: AbortSignal): Promise<PageOfRows<SkuRow>> =>
    listed('Price/GetPosSkuPage', query, signal, true),
  packages: async (query: GoodsQuery, signal: AbortSignal, options: { quiet?: boolean; timeout?: number } = {}) =>
    pageOf<PackageRow>(await call.post('basicPort', 'BasPackage/GetPageForPos', query, { signal, ...options }), query),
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

/** The scheme by which shops supply each other. */
export interface CloudScheme {
  tacticId: number
  ouId: number
  shopId: number
}

export const cloudSchemeOf = (shopId: number) =>
  call.get<CloudScheme | null>('inventoryPort', 'InvCloudTacticManagement/GetByShop', { shopId }, { quiet: true })
