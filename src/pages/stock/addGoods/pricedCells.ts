import { call, rowsFrom, withLists } from '@/api'
import type { GridCell } from '@/bills/lines'
import type { PricedGrid } from '@/bills/questions'
import type { SizeRow } from './assumed'
import type { Product } from './goods'

/** Amounts may come with thousands separators. */
const numberOf = (value: unknown) => Number(String(value ?? 0).replaceAll(',', '')) || 0

export const pricesOf = ({ price, discount, settlementPrice, settlementAmount }: Partial<SizeRow>) => ({
  price: numberOf(price),
  discount: numberOf(discount ?? 1),
  settlementPrice: numberOf(settlementPrice),
  settlementAmount: numberOf(settlementAmount),
})

/**
 * The grid of a product from the bill's own service: the quantity of each SKU and its prices. Of a SKU with several lines, it
 * only has one of them.
 */
export async function pricedCells(
  { service, grid, query, seen }: PricedGrid,
  { id: productId, productCode, productName }: Product,
): Promise<GridCell[]> {
  const { colorDetail } = withLists(
    await call.post<{ colorDetail: { colorName: string; sizeDetail: SizeRow[] | null }[] }>(service, grid, {
      ...query,
      productCode,
    }),
    'colorDetail',
  )
  return colorDetail.flatMap(({ colorName, sizeDetail }) =>
    rowsFrom(sizeDetail).map((row) => {
      const held = numberOf(row.qty)
      const sku = {
        skuId: row.skuId,
        skuCode: row.barCode,
        barcode: row.barCode,
        barCode: row.barCode,
        productId,
        productCode,
        productName,
        retailPrice: 0,
        colorName,
        sizeName: row.sizeName || row.barCode,
        qty: held,
        batchNo: row.batchNo,
      }
      return {
        sku,
        qty: held,
        held,
        prices: pricesOf(row),
        hidesPrices: !seen.includes('settlementPrice'),
      }
    }),
  )
}
