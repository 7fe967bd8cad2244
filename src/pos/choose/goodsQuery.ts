import { pictureUrl } from '@/api'
import { dateText, formatDate } from '@/common'
import type { PageOfRows } from '@/components'
import { goodsCalls, type GoodsQuery } from '../order/addresses'
import { till } from '../sale'
import { Inventory_GetPosSoldoutProductInvQty } from '../stockQuestions'

/** A product or a package as the browser lists it. */
export interface ListedGoods {
  productId: number
  productCode: string
  productName: string
  retailPrice: number
  pictureUrl: string
  isSoldout: boolean
  /** What may still be sold of goods that are declared sold out. */
  invQtySoldout: number
  /** When it goes on sale, if that is still to come. */
  listingDate: string
  uniqueMgt?: boolean
  validityMgt?: boolean
  isPackage?: boolean
  /** What it costs in exchange. */
  payamount?: number
}

/** The day from which goods are sold, if it lies ahead. The year 3000 stands for none. */
export function listingDate(saleDate: string | undefined, now = new Date()) {
  if (!saleDate || formatDate(saleDate) === '3000/12/31') return ''
  return new Date(saleDate).getTime() > new Date(now).setHours(23, 59, 59, 0) ? formatDate(saleDate) : ''
}

/** What narrows the list: one thing at a time, and a text. */
export interface Narrowed extends Partial<Pick<GoodsQuery, 'brandID' | 'itemID' | 'propertyValueCodeLst' | 'propertyId' | 'productIds'>> {
  isPackage?: boolean
}

const query = ({ isPackage: _isPackage, ...narrowed }: Narrowed, productNameOrCode: string, skipCount: number, maxResultCount: number): GoodsQuery => ({
  itemClassList: [{ classList: 0, specslist: [{ specValues: '' }], propertylist: [{ propertyValueID: 0 }] }],
  brandID: 0, itemID: [], propertyValueCodeLst: [], propertyId: 0, productIds: [], ShopId: till().shopId, ouID: till().ouId, barCode: '',
  productNameOrCode, saleDate: dateText(new Date(), 'Y/m/dTH:i:s.000Z', 'UTC'), skipCount, maxResultCount, ...narrowed,
})

/** One page of what the shop sells, with what has run out at this counter. */
export async function findListed(narrowed: Narrowed, text: string, { skip, take, signal }: { skip: number; take: number; signal: AbortSignal }): Promise<PageOfRows<ListedGoods>> {
  const asked = query(narrowed, text, skip, take)
  if (narrowed.isPackage) {
    const { items, totalCount } = await goodsCalls.packages(asked, signal)
    const rows = items.map(({ id, packageCode, packageName, price, packageUrl }) => ({
      productId: id, productCode: packageCode, productName: packageName, retailPrice: price, pictureUrl: pictureUrl(packageUrl), isPackage: true, isSoldout: false, invQtySoldout: 0, listingDate: '',
    }))
    return { totalCount, items: rows }
  }
  const { items, totalCount } = await goodsCalls.products(asked, signal)
  const soldOut = new Map((await Inventory_GetPosSoldoutProductInvQty(items)).map((row) => [row.productId, row]))
  const rows = items.map(({ saleDate, ...goods }) => {
    const { isSoldout = false, invQty = 0 } = soldOut.get(goods.productId) ?? {}
    return { ...goods, isSoldout, invQtySoldout: invQty, pictureUrl: pictureUrl(goods.pictureUrl), listingDate: listingDate(saleDate) }
  })
  return { totalCount, items: rows }
}
