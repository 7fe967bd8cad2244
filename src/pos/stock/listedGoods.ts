import type { Translate } from '@/api'
import { thousandFilter } from '@/common'

/** Goods as the price service describes them. */
export interface Goods {
  productId: number
  skuId: number
  productName: string
  productCode?: string
  skuCode?: string
  skuName?: string
  brandId?: number
  brandCode?: string
  brandName?: string
  categoryName?: string
  categoryFullpathName?: string
  taxTypeId?: number
  productAttachments?: unknown[] | null
  isGifProduct?: boolean
  skuSpecValue?: string
  specValueName?: string
  barcode?: string
  barCode?: string
  /** The manufacturer's barcode, on the box. */
  barcode1?: string
  retailPrice: number
  memberPrice?: number
  discount?: number
  npBillNo?: string
  npPrice?: number
  npVipRule?: number
  npVipDiscount?: number
  npIsDiscountByZKQ?: boolean
  exchangeIntegral?: number
  extraAmount?: number
  uniqueMgt?: boolean
  lotMgt?: boolean
  isServiceCategory?: boolean
  isSoldout?: boolean
  saleDate?: string
  productUrl?: string
  /** Gifts have their picture here. */
  img?: string
  /** The code that was scanned, where it names one piece. */
  productUniqueCode?: string
}

/** A product or a package as the browser lists it. */
export interface ListedGoods {
  productId: number
  productCode: string
  productName: string
  retailPrice: number
  pictureUrl: string
  isSoldout: boolean
  /** Pieces that may still be sold of goods that are declared sold out. */
  invQtySoldout: number
  /** When it goes on sale, if that is still to come. */
  listingDate: string
  uniqueMgt?: boolean
  validityMgt?: boolean
  isPackage?: boolean
  /** Only in a list that shows each colour and size. */
  skuId?: number
  skuCode?: string
  barcode?: string
  specName?: string
  /** The price if bought beside other goods. */
  payamount?: number
}

/** How a list marks goods that are declared sold out: what may still be sold of them. More may have gone than there was. */
export const soldOutText = (left: number | undefined, t: Translate) =>
  left && left > 0 ? `${t('surplus1', '余')} ${thousandFilter(left)}` : t('SoldoutP', '沽清')

/** A SKU of a product, with the value that it has of each specification. */
export interface ProductSku {
  skuId: number
  productId: number
  productName: string
  skuName?: string
  skuCode?: string
  barcode: string
  specName?: string
  retailPrice: number
  uniqueMgt?: boolean
  lotMgt?: boolean
  isServiceCategory?: boolean
  isSoldout?: boolean
  skuSpecValue_GrandTable?: {
    specId_SpecCode: string
    specId_SpecName: string
    specValueCode: string
    specValueName: string
  }[]
  /** How many there are to sell; nothing where nobody counts them. */
  left?: number
}
