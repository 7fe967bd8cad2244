import { pictureUrl } from '@/api'
import { state } from '@/store'
import { sale } from '../sale/state'
import { negotiatedDiscount } from '../groups/groupTerms'
import { ParameterHandle } from '../counter/parameters'
import { salesman, saleTypes, till, type CartLine } from '../sale/sale'

/** Goods as the price service describes them. */
export interface Goods extends Record<string, unknown> {
  productId: number
  skuId: number
  productName: string
  skuName?: string
  skuSpecValue?: string
  specValueName?: string
  barcode?: string
  barCode?: string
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
  img?: string
  /** The code that was scanned, where it names one piece. */
  productUniqueCode?: string
}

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

/** What most lines have in common: the device needn't keep it for each. */
export const usual = {
  productProperty: '',
  packagePGroupId: 0,
  sourceBillTypeId: 0,
  sourceBillNo: '',
  sourceSeq: 0,
  posOrderId: 0,
  activiteId: 0,
  activiteTypeId: 0,
  activityCode: '',
  activityName: '',
  matchRule: false,
  activiteId1: 0,
  activiteTypeId1: 0,
  activityCode1: '',
  activityName1: '',
  matchRule1: false,
  discount: 1,
  backupsDiscount: 1,
  couponDiscount: 1,
  jointDiscount: 1,
  negotiatedDiscount: 1,
  memberDiscount: 1,
  isVipProjectPrice: false,
  payPrice: 0,
  payamount: 0,
  preferentialAmount: 0,
  actualPayamount: 0,
  PerformanceAmount: 0,
  subsidyAmount: 0,
  usedCouponAmount: 0,
  usedDepositAmount: 0,
  roundAmount: 0,
  dischargeIntegral: 0,
  dischargeIntegralAmount: 0,
  integralAmount: 0,
  integral: 0,
  isVipIntegral: 0,
  qty: 1,
  // The cart gives both.
  lineId: '',
  seq: 0,
  presentFromSeq: 0,
  deliveryTypeId: 2,
  returnReason: '',
  rejQty: 0,
  remark: '',
  availableStock: 0,
  isAttend: false,
  batchNo: '',
  // Texts and marks that goods may lack.
  productCode: '',
  skuCode: '',
  skuName: '',
  brandId: 0,
  brandCode: '',
  brandName: '',
  categoryName: '',
  categoryFullpathName: '',
  taxTypeId: 0,
  img: '',
  isGifProduct: false,
  isServiceCategory: false,
  isSoldout: false,
  npBillNo: '',
  npVipRule: 0,
  npVipDiscount: 1,
  npIsDiscountByZKQ: false,
  exchangeIntegral: 0,
  lotMgt: false,
  uniqueMgt: false,
  isPositivePrice: false,
}

/** One piece of goods as a line. Its number and amounts come with the cart. */
export function newLine(goods: Goods): CartLine {
  const seller = salesman()
  const discount = goods.discount || 1
  return {
    ...usual,
    groupId: state.posLogin?.groupId ?? 0,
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
    // An invoice names and taxes goods by them.
    categoryFullpathName: goods.categoryFullpathName ?? '',
    taxTypeId: goods.taxTypeId ?? 0,
    img: goods.img ? pictureUrl(goods.img) : '',
    productAttachments: goods.productAttachments ?? [],
    isGifProduct: !!goods.isGifProduct,
    isServiceCategory: !!goods.isServiceCategory,
    isSoldout: !!goods.isSoldout,
    discount,
    backupsDiscount: discount,
    retailPrice: goods.retailPrice,
    memberPrice: goods.memberPrice || goods.retailPrice,
    negotiatedDiscount: negotiatedDiscount(goods.brandId),
    // Its coupon has paid the rest.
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
