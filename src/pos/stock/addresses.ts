import { call, forgetAtSignIn, remember, ReportedError, type PageAnswer } from '@/api'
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
 * - `isGifProduct` of goods says that they have gifts. Else nobody is asked for any, until `noteGifts` asks for each line.
 * - `SalesPromotion/GetActBalance` with `autoSelectOptimalAct` 0 leaves the promotions as the cashier has chosen them.
 * - A notice of changed prices has `activityName`, `effectiveStart` and `effectiveEnd`. Else it names nothing, and 活动商品 has to be opened.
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

interface RecordsQuery {
  ouId: number
  productId: number
  brandId: number[]
  categoryId: number[]
  SearchKey: string
  skip: number
  take: number
}
/** A page of the goods' own records, a row for each colour and size. */
async function records({ skip, take, ...asked }: RecordsQuery, signal?: AbortSignal) {
  const question = {
    ...{ barCode: '', productCode: '', productName: '', sorting: '', commodityTagIds: [], propertyCodes: [] },
    ...{ propertyId: [], excludeSkuIds: [], status: 1, queryCount: true, isContainsImage: true },
    ...{ ...asked, SkipCount: skip, MaxResultCount: take },
  }
  const answer = await call.post<PageAnswer<Row>>('basicPort', 'SkuManagement/GetProductDetail', question, { signal })
  const page = pageFrom(answer, { skip, take })
  return { ...page, items: page.items.map((row) => ({ ...row, pictureUrl: row.mainPicture ?? '' })) }
}
/** A menu's class is shown anew behind each sale. */
const knownRecords = remember((asked: RecordsQuery) => records(asked))

/** What a back end without lists for tills has. In a list of products it's one row for each that is named. */
async function fromRecords(query: GoodsQuery, signal: AbortSignal, bySku: boolean): Promise<PageOfRows<Row>> {
  const { ouID: ouId, brandID, itemID, productIds, productNameOrCode, skipCount: skip, maxResultCount: take } = query
  const asked = { ouId, brandId: brandID ? [brandID] : [], categoryId: itemID, SearchKey: productNameOrCode }
  if (bySku || !productIds.length) return records({ ...asked, productId: productIds[0] ?? 0, skip, take }, signal)
  const named = productIds.slice(skip, skip + take)
  const found = await Promise.all(named.map((productId) => knownRecords({ ...asked, productId, skip: 0, take: 1 })))
  const items = found.flatMap((page) => page.items.map((row) => ({ ...row, specName: '' })))
  return { items, totalCount: productIds.length }
}

/** The lists for tills that this back end doesn't have. */
const missing = new Set<string>()
forgetAtSignIn(missing)
async function listed(path: string, query: GoodsQuery, signal: AbortSignal, bySku = false) {
  try {
    if (!missing.has(path))
      return pageOf<Row>(await call.post('mcOuPrice', path, query, { signal, quiet: true }), query)
  } catch (error) {
    if (!(error instanceof ReportedError && error.status === 404)) throw error
    missing.add(path)
  }
  return fromRecords(query, signal, bySku)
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
