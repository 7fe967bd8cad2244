/** A SKU on the grid of a purchase bill. Where its size doesn't come as `sizeName`, it is known by its barcode. */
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
