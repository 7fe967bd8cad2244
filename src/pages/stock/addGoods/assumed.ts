/** A SKU on the grid of a purchase bill. That its size comes as `sizeName` is assumed: without it all sizes of a colour look the same. */
export interface SizeRow {
  skuId: number
  barCode: string
  sizeName?: string
  qty: number | string
  price: number | string
  discount: number | string
  settlementPrice: number | string
  settlementAmount: number | string
  batchNo?: string
}
