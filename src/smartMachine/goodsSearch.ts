import { reactive } from 'vue'
import type { Text } from '@/api'

export interface GoodsSearch {
  type: 1 | 2 | 3
  text: string
}
export const newSearch = (): GoodsSearch => reactive({ type: 1, text: '' })

/** The fields by which goods of a bill can be found. */
export const goodsSearches: { value: GoodsSearch['type']; text: Text; hint: Text }[] = [
  { value: 1, text: ['barcodeOrSku', '条码/SKU'], hint: ['pleaseEnterBs', '请输入条码/SKU'] },
  { value: 2, text: ['productCode', '商品编码'], hint: ['Please_enter_the_commodity_code', '请输入商品编码'] },
  { value: 3, text: ['productName', '商品名称'], hint: ['PleaseEnterProductName', '请输入商品名称'] },
]
/** The search as a field of the query. */
export const searchOf = ({ type, text }: GoodsSearch) => ({
  [(['productOrSku', 'productCode', 'productName'] as const)[type - 1]]: text.trim(),
})
