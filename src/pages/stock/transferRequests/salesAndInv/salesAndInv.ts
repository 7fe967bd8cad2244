import { call } from '@/api'
import type { SkuFields } from '@/bills/lines'
import type { PageOfRows } from '@/components'

/** The two warehouses that are compared for a request. */
export interface SalesQuestion {
  billId: number
  inOuId: number | ''
  inStockId: number | ''
  outOuId: number | ''
  outStockId: number | ''
  productCodeOrProductName: string
  skipCount: number
  maxResultCount: number
}

/** One colour and size: what lies in each warehouse, what each has sold in 30 days, and what the request has of it. */
export interface SkuSales extends SkuFields {
  outInvQty: number
  inInvQty: number
  outSalesQty: number
  inSalesQty: number
  reqQty: number
}

export interface ProductSales {
  productId: number
  productCode: string
  productName: string
  skuList: SkuSales[]
}

/** Only the sandbox has answered this so far: the address and the names in its answer are assumed. */
export const askSalesAndInv = (question: SalesQuestion, options: { signal: AbortSignal }) =>
  call.post<PageOfRows<ProductSales>>('inventoryPort', 'InvMovereqManagement/QuerySalesAndInv', question, options)
