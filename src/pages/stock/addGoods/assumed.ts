/** A SKU on the grid of a purchase bill. If the service sends no `sizeName`, the size is shown by its barcode. */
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
