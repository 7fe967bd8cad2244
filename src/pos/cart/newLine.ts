import { pictureUrl } from '@/api'
import { kept } from '@/store'
import { sale } from '../sale/state'
import { usual } from '../sale/lineDefaults'
import type { Goods } from '../stock/listedGoods'
import { negotiatedDiscount } from './groupTerms'
import { ParameterHandle } from '../counter/parameters'
import { salesman, saleTypes, till, type CartLine } from '../sale/sale'

const planned = (goods: Goods) =>
  ParameterHandle('SD0043') && goods.npBillNo
    ? {
        npBillNo: goods.npBillNo,
        npPrice: goods.npPrice ?? goods.retailPrice,
        npVipRule: goods.npVipRule ?? 0,
        npVipDiscount: goods.npVipDiscount ?? 1,
        npIsDiscountByZKQ: !!goods.npIsDiscountByZKQ,
      }
    : { npBillNo: '', npPrice: goods.retailPrice, npVipRule: 0, npVipDiscount: 1, npIsDiscountByZKQ: false }

/** One piece of goods as a line. It gets its number and amounts in the cart. */
export function newLine(goods: Goods): CartLine {
  const seller = salesman()
  const discount = goods.discount || 1
  return {
    ...usual,
    groupId: kept.USER_INFO.get()?.groupId ?? 0,
    ouId: till().ouId,
    productId: goods.productId,
    productCode: goods.productCode ?? '',
    productName: goods.productName,
    skuId: goods.skuId,
    skuCode: goods.skuCode ?? '',
    skuName: goods.skuName ?? '',
    skuSpecValue: goods.skuSpecValue ?? goods.specValueName ?? '',
    barCode: goods.barCode ?? goods.barcode ?? '',
    brandId: goods.brandId ?? 0,
    brandCode: goods.brandCode ?? '',
    brandName: goods.brandName ?? '',
    categoryName: goods.categoryName ?? '',
    // Invoices use these fields to name and tax goods.
    categoryFullpathName: goods.categoryFullpathName ?? '',
    taxTypeId: goods.taxTypeId ?? 0,
    img: pictureUrl(goods.img || goods.productUrl),
    productAttachments: goods.productAttachments ?? [],
    isGifProduct: !!goods.isGifProduct,
    isServiceCategory: !!goods.isServiceCategory,
    isSoldout: !!goods.isSoldout,
    discount,
    backupsDiscount: discount,
    retailPrice: goods.retailPrice,
    memberPrice: goods.memberPrice || goods.retailPrice,
    negotiatedDiscount: negotiatedDiscount(goods.brandId),
    // An exchange coupon pays for the goods, except for this amount.
    ...(sale.currentSalesType === saleTypes.forCoupon && { typedPrice: goods.extraAmount ?? 0 }),
    payPrice: sale.currentSalesType === saleTypes.forPoints ? (goods.extraAmount ?? 0) : 0,
    ...planned(goods),
    exchangeIntegral: goods.exchangeIntegral ?? 0,
    saleTypeID: sale.currentSalesType,
    employeeId: seller?.id ?? 0,
    employeeName: seller?.employeeName ?? '',
    lotMgt: !!goods.lotMgt,
    uniqueMgt: !!goods.uniqueMgt,
    sdPosOrderUniqueDto: goods.productUniqueCode ? [{ productUniqueCode: goods.productUniqueCode }] : [],
  }
}
