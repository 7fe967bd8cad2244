import { call, untranslated, type Translate } from '@/api'
import { pageFrom, type PageOfRows } from '@/components'
import { kept } from '@/store'

/** A SKU as the back room finds it. */
export interface Goods {
  barcode: string
  productId: number
  productCode: string
  productName: string
  skuId: number
  /** In the device's warehouse. */
  actualQty: number
  skuSpecValue_GrandTable?: { specId_SpecCode: string; specValueName: string }[]
  skuSrorages?: { locationName: string }[]
  /** The size, without the colour. */
  specValueName?: string
  currentskuSroragesStr?: string
}

/** The purposes for which goods are moved; the number is a line's `status`. */
export const pickerList = [
  { text: '陈列', language: 'forDisplay', value: 0 },
  { text: '试穿', language: 'forTryingOn', value: 1 },
  { text: '销售', language: 'forSale', value: 2 },
]
export function purposeName(status: number, t = untranslated) {
  const purpose = pickerList.find(({ value }) => value === status)
  return purpose ? t(purpose.language, purpose.text) : ''
}

export const storageNames = ({ skuSrorages }: Pick<Goods, 'skuSrorages'>) =>
  skuSrorages?.length ? skuSrorages.map(({ locationName }) => locationName).join(',') : undefined

/** With its colour, since a size alone may belong to two SKUs of the same goods. */
export const goodsName = ({
  productName,
  skuSpecValue_GrandTable,
}: Pick<Goods, 'productName' | 'skuSpecValue_GrandTable'>) =>
  [
    productName,
    ...(skuSpecValue_GrandTable ?? []).flatMap((spec) => (spec.specId_SpecCode === 'Size' ? [] : spec.specValueName)),
  ].join(' ')

export const goodsFacts = (goods: Goods, t: Translate) => ({
  [t('SizeOfGoods', '尺码')]: goods.specValueName,
  [t('inStockCount', '库存数')]: goods.actualQty,
  [t('itemNumber', '货号')]: goods.productCode,
  [t('storagePlace', '储位')]: goods.currentskuSroragesStr,
  [t('productName', '品名')]: goodsName(goods),
})

interface Wanted {
  stockId: number
  BarCode?: string
  ProductCode?: string
  skip?: number
  take?: number
  signal?: AbortSignal
}

/** With a bad connection, users must soon hear that they have to scan again (ms). */
const patience = 10_000

export async function findGoods({
  stockId,
  BarCode = '',
  ProductCode = '',
  skip = 0,
  take = 10,
  signal,
}: Wanted): Promise<PageOfRows<Goods>> {
  const query = { OuId: kept.ouId.get(), StockId: stockId, BarCode, ProductCode, SkipCount: skip, MaxResultCount: take }
  const { items, totalCount } = pageFrom<Goods>(
    await call.get('inventoryPort', 'InvMoveRecordManagment/GetProductDetail', query, { signal, timeout: patience }),
    { skip, take },
  )
  const rows = items.map((item) => ({
    ...item,
    specValueName: item.skuSpecValue_GrandTable?.find((spec) => spec.specId_SpecCode === 'Size')?.specValueName,
    currentskuSroragesStr: storageNames(item),
  }))
  return { items: rows, totalCount }
}
