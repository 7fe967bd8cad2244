import { pictureUrl } from '@/api'
import { formatDate, readDate, serverTime, slashedNow } from '@/common'
import type { PageOfRows } from '@/components'
import { isCheckedOutside, SearchSkuOfExchangeCoupon, SearchSkuOfGiftCoupon } from '@/members'
import { briefly } from '@/pos/counter'
import { exchangeCoupon, giftCoupon } from '@/pos/coupons'
import { sale, till } from '@/pos/sale'
import {
  GetConfigClassProductListId,
  goodsCalls,
  Inventory_GetClearOutInventory,
  Inventory_GetPosSoldoutProductInvQty,
  type GoodsQuery,
  type ListedGoods,
  type SkuRow,
} from '@/pos/stock'

/** The day from which goods are sold, if that is in the future. The year 3000 means that there is none. */
export function listingDate(saleDate: string | undefined, now = serverTime()) {
  if (!saleDate || formatDate(saleDate) === '3000/12/31') return ''
  return readDate(saleDate).getTime() > new Date(now).setHours(23, 59, 59, 0) ? formatDate(saleDate) : ''
}

/** The filters of the list: one thing at a time, and a text. */
export interface Narrowed extends Partial<
  Pick<GoodsQuery, 'brandID' | 'itemID' | 'propertyValueCodeLst' | 'propertyId' | 'productIds'>
> {
  isPackage?: boolean
  /** A class of the counter's menu, whose goods have their own order. */
  menuClass?: number
}

const query = (
  { isPackage: _isPackage, menuClass: _menuClass, ...narrowed }: Narrowed,
  productNameOrCode: string,
  skipCount: number,
  maxResultCount: number,
): GoodsQuery => ({
  itemClassList: [{ classList: 0, specslist: [{ specValues: '' }], propertylist: [{ propertyValueID: 0 }] }],
  brandID: 0,
  itemID: [],
  propertyValueCodeLst: [],
  propertyId: 0,
  productIds: [],
  ShopId: till().shopId,
  ouID: till().ouId,
  barCode: '',
  productNameOrCode,
  saleDate: slashedNow(),
  skipCount,
  maxResultCount,
  ...narrowed,
})

/** A product or a package, before it is known whether it is sold out. */
type ListRow = Omit<ListedGoods, 'isSoldout' | 'invQtySoldout' | 'listingDate'> & { saleDate?: string }

async function findPackages(
  request: GoodsQuery,
  signal: AbortSignal,
  options?: typeof briefly,
): Promise<PageOfRows<ListRow>> {
  const { items, totalCount } = await goodsCalls.packages(request, signal, options)
  const rows = items.map(({ id, packageCode, packageName, price, packageUrl }) => ({
    productId: id,
    productCode: packageCode,
    productName: packageName,
    retailPrice: price,
    pictureUrl: packageUrl,
    isPackage: true,
  }))
  return { totalCount, items: rows }
}

/** All goods and packages of a menu class, in its order and with its pictures. */
async function findMenuGoods(
  menuClass: number,
  request: GoodsQuery,
  signal: AbortSignal,
): Promise<PageOfRows<ListRow>> {
  const menuRows = await GetConfigClassProductListId(menuClass)
  if (!menuRows.length) return { items: [], totalCount: 0 }
  const menuIds = menuRows.map(({ productId }) => productId)
  const fromFirst = { ...request, skipCount: 0 }
  const { items: products } = await goodsCalls.products(
    { ...fromFirst, productIds: menuIds, maxResultCount: menuIds.length },
    signal,
  )
  const otherIds = menuIds.filter((id) => !products.some(({ productId }) => productId === id))
  // Without an answer the menu still has its products.
  const packages = otherIds.length
    ? await findPackages({ ...fromFirst, productIds: otherIds, maxResultCount: 999 }, signal, briefly).catch(
        () => undefined,
      )
    : undefined
  const found: ListRow[] = [...products, ...(packages?.items ?? [])]
  const menuGoods = menuRows.flatMap(({ productId, productPic }) => {
    const goods = found.find((item) => item.productId === productId)
    return goods ? [{ ...goods, pictureUrl: productPic || goods.pictureUrl }] : []
  })
  return { items: menuGoods, totalCount: menuGoods.length }
}

/** One page of the shop's goods, with those that are sold out at this counter. */
export async function findListed(
  narrowed: Narrowed,
  text: string,
  { skip, take, signal }: { skip: number; take: number; signal: AbortSignal },
): Promise<PageOfRows<ListedGoods>> {
  const request = query(narrowed, text, skip, take)
  const { items, totalCount }: PageOfRows<ListRow> = await (narrowed.isPackage
    ? findPackages(request, signal)
    : narrowed.menuClass
      ? findMenuGoods(narrowed.menuClass, request, signal)
      : goodsCalls.products(request, signal))
  const products = items.filter(({ isPackage }) => !isPackage)
  const soldOut = new Map((await Inventory_GetPosSoldoutProductInvQty(products)).map((row) => [row.productId, row]))
  const rows = items.map(({ saleDate, ...goods }) => {
    const { isSoldout = false, invQty = 0 } = soldOut.get(goods.productId) ?? {}
    return {
      ...goods,
      isSoldout,
      invQtySoldout: invQty,
      pictureUrl: pictureUrl(goods.pictureUrl),
      listingDate: listingDate(saleDate),
    }
  })
  return { totalCount, items: rows }
}

/** The filters in the form of the member system, which knows the goods of coupons. */
const ofCoupons = ({ brandID, itemID = [], propertyId, propertyValueCodeLst = [] }: Narrowed) => ({
  brandIdList: brandID ? [brandID] : [],
  categoryIdList: itemID,
  propertyList: propertyValueCodeLst.map((propertyValueCode) => ({ propertyId, propertyValueCode })),
  specList: [],
})

/** The goods of the present exchange coupon, with their additional price. */
async function ofCoupon(narrowed: Narrowed, productName: string, skipCount: number, maxResultCount: number) {
  const coupon = exchangeCoupon()!
  const { items, totalCount } = await SearchSkuOfExchangeCoupon({
    memberCardOrMobile: sale.memberDetail?.cardCode ?? '',
    couponCode: coupon.couponCode,
    couponTypeId: 3,
    productName,
    barcode: '',
    ...ofCoupons(narrowed),
    skipCount,
    maxResultCount,
    couponKeycode: isCheckedOutside(coupon) ? coupon.couponKeycode : null,
  })
  return {
    totalCount,
    items: items.map(
      (goods) => ({ pictureUrl: '', ...goods, payamount: goods.extraAmount ?? 0 }) as SkuRow & { payamount: number },
    ),
  }
}

/** The goods of the present gift coupon. */
async function ofGiftCoupon(
  { couponCode }: { couponCode: string },
  narrowed: Narrowed,
  productName: string,
  skipCount: number,
  maxResultCount: number,
) {
  const { items, totalCount } = await SearchSkuOfGiftCoupon({
    memberCardOrMobile: sale.memberDetail?.cardCode ?? '',
    couponCode,
    couponTypeId: 1,
    productName,
    barcode: '',
    ...ofCoupons(narrowed),
    skipCount,
    maxResultCount,
  })
  return {
    totalCount,
    items: items.map((goods) => ({ pictureUrl: '', ...goods, payamount: 0 }) as SkuRow & { payamount: number }),
  }
}

/** The shop's goods, whatever is in the cart: a row for each colour and size. */
export const shopSkus = (
  narrowed: Narrowed,
  text: string,
  { skip, take, signal }: { skip: number; take: number; signal: AbortSignal },
) => goodsCalls.skus(query(narrowed, text, skip, take), signal)

/** The goods that can be chosen, a row for each colour and size: those of the coupon in use, or else the shop's. */
export async function findSkus(
  narrowed: Narrowed,
  text: string,
  page: { skip: number; take: number; signal: AbortSignal },
): Promise<PageOfRows<ListedGoods>> {
  const gifts = giftCoupon()
  const { items, totalCount } = await (gifts
    ? ofGiftCoupon(gifts, narrowed, text, page.skip, page.take)
    : exchangeCoupon()
      ? ofCoupon(narrowed, text, page.skip, page.take)
      : shopSkus(narrowed, text, page))
  const soldOut = await Inventory_GetClearOutInventory(items)
  const rows = items.map(({ saleDate, ...goods }, at) => ({
    ...goods,
    isSoldout: !!soldOut[at]?.isSoldout,
    invQtySoldout: soldOut[at]?.invQty ?? 0,
    pictureUrl: pictureUrl(goods.pictureUrl),
    listingDate: listingDate(saleDate),
  }))
  return { totalCount, items: rows }
}
