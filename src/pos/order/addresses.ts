import { call } from '@/api'
import type { PageOfRows } from '@/components'
import type { CloudScheme } from '../delivery/cloudStock'
import type { HeldOrder } from '../holds/heldOrder'
import { till } from '../sale/sale'
import type { SalesOrder } from './salesOrder'

/** What the cashier says about an order, in a field that no description of the back end names either. */
export const orderTags = (tags: { id: number; tagName: string }[]) => ({
  tagList: tags.map(({ id, tagName }) => ({ tagId: id, tagName })),
})

/** Requests whose names no description of the back end gives. Only the sandbox has answered them so far. */
export const orderCalls = {
  /** A number for a new order. */
  billCode: () => call.post<string>('retailPort', 'SdPosOrder/GetBillCode?billCodeTpye=1', undefined, { quiet: true }),
  /** Without an answer the order may have been made all the same. */
  create: (body: SalesOrder) =>
    call.post<{ id: number; billCode: string }>('retailPort', 'SdPosOrder/Create', body, {
      quiet: true,
      timeout: 20_000,
    }),
  /** One that is on hold already, by its `id`, is replaced. */
  hold: (body: SalesOrder) => call.post<number>('retailPort', 'SdPosCacheorder/Create', body, { timeout: 20_000 }),
  heldOrders: (question: object) =>
    call.post<PageOfRows<HeldOrder>>('retailPort', 'SdPosCacheorder/QuestCacheOrder', question),
  /** With its lines; nothing once it is sold or deleted. */
  heldOrder: (id: number) => call.get<HeldOrder | null>('retailPort', 'SdPosCacheorder/Get', { id }),
  deleteHeldOrder: (id: number) => call.delete('retailPort', 'SdPosCacheorder/Delete', { id }),
  /** The scheme by which other shops help this one out. */
  cloudScheme: (shopId: number) =>
    call.get<CloudScheme | null>('inventoryPort', 'InvCloudTacticManagement/GetByShop', { shopId }, { quiet: true }),
  /** Notes on an order how one of its refunds has ended, for the office. */
  UpdateRefundFailedOder: (outcome: {
    billCode: string
    outTradeNo?: string
    remark?: string
    outRefundNo?: string
    refundNo?: string
    isUnionPayFail?: boolean
  }) => call.post('retailPort', 'SdPosOrder/UpdateRefundFailedOder', outcome, { quiet: true }),
}

/** What a list of goods is asked for. */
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

export const goodsCalls = {
  /** What the shop sells, a row for each product. */
  products: (query: GoodsQuery, signal: AbortSignal) =>
    call.post<PageOfRows<ProductRow>>('mcOuPrice', 'Price/GetPosProductPage', query, { signal }),
  /** The same, a row for each colour and size. */
  skus: (query: GoodsQuery, signal: AbortSignal) =>
    call.post<PageOfRows<SkuRow>>('mcOuPrice', 'Price/GetPosSkuPage', query, { signal }),
  packages: (query: GoodsQuery, signal: AbortSignal) =>
    call.post<PageOfRows<PackageRow>>('basicPort', 'BasPackage/GetPageForPos', query, { signal }),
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
  /** Those of a counter, the newest first. */
  records: (
    query: { ouId: number; shopId: number; counterId: number; skipCount: number; maxResultCount: number },
    signal?: AbortSignal,
  ) => call.post<PageOfRows<SoldOutRecord>>('retailPort', 'SdSoldout/GetList', query, { signal }),
  record: (id: number) => call.get<SoldOutRecord>('retailPort', 'SdSoldout/Get', { id }),
}

export const serviceCalls = {
  /** All cards of a sale, or none. */
  sellGiftCards: (sale: object) =>
    call.post('crmPort', 'CrmGiftCardSalesOrderManagement/Create', sale, { quiet: true, timeout: 30_000 }),
  /** Takes a top-up back from its member's account. The money comes out of this till's drawer, and of its shift. */
  reverseTopUp(billNo: string) {
    const { counterId, cashierId, shiftId: posShiftId } = till()
    const body = { billNo, counterId, cashierId, posShiftId }
    return call.post('crmPort', 'MemberRechargeManagement/Reversal', body, { quiet: true })
  },
}
