import { state, type TillLogin } from '@/store'
import type { Activity } from '../cart/activity'
import type { SetAside } from '../cart/couponPrices'
import { sale, type Order } from './state'
import type { usual } from './lineDefaults'

/**
 * A line of the cart. Its fields have the names that the services use. Some are only needed in orders and requests: a
 * line begins with all of `usual`.
 */
export interface CartLine extends Omit<Partial<typeof usual>, 'matchRule' | 'matchRule1'> {
  /** The line's id while it is in the cart. It is unique, also among the next customer's lines, and never sent. */
  lineId: string
  /** The line's number in orders and requests. It may be reused for another line. */
  seq: number
  /** The line's number in the order that it was on hold with, or is returned from. */
  id?: number
  groupId?: number
  ouId?: number
  saleTypeID: number
  employeeId: number
  employeeName: string

  productId: number
  skuId: number
  productName: string
  skuSpecValue: string
  barCode: string
  uniqueMgt: boolean
  lotMgt: boolean
  productProperty: string
  productAttachments?: unknown[]
  /** Which other colours and sizes the shop has, as a text. */
  isshowotherInvQty?: string

  /** Negative for returned goods. */
  qty: number
  batchNo: string
  /** Pieces in the line's batch, where other shops may deliver it. */
  batchNoQty?: number
  sdPosOrderUniqueDto: { productUniqueCode: string }[]
  /** How many pieces a group has agreed on, at most. */
  agreedQty?: number
  /** How many pieces are made already: the kitchen had them when the order went on hold. */
  placedQty?: number
  /** The rule that limits how many pieces may be bought. */
  buylimitTacticId?: number

  retailPrice: number
  memberPrice: number
  /** The price plan's number and price, where one holds. */
  npBillNo: string
  npPrice: number
  /** The typed unit price, which overrides any other. */
  typedPrice?: number
  /** The unit price with which it was on hold: it stays, and promotions count from it. */
  heldPrice?: number
  /** The price was typed for this quantity. */
  isUpdatePrice?: boolean
  /** Sold at the regular price, without any discount. */
  isPositivePrice?: boolean
  discount: number
  /** The goods' own discount, which applies again when a promotion or a member is removed. */
  backupsDiscount: number
  couponDiscount: number
  jointDiscount: number
  negotiatedDiscount: number
  memberDiscount: number
  payPrice: number
  payamount: number
  preferentialAmount: number
  roundAmount: number
  /** How much of its amount counts for the salesperson. */
  performanceFactor?: number

  activiteId: number
  activiteTypeId: number
  activityCode: string
  activityName: string
  /** The line meets its promotion. */
  matchRule: boolean | number
  activiteId1: number
  activiteTypeId1: number
  activityCode1: string
  activityName1: string
  matchRule1: boolean | number
  /** How many pieces of other goods may be bought cheaper. */
  swapProductQty?: number
  /** Only a limited number of pieces is sold at this price. */
  seckillEnabled?: boolean
  /** Bought cheaper beyond what its condition allows: it counts in no total. */
  exchangeNotSatisfied?: boolean
  /** The line's promotion allows coupons that take a part off each price. */
  isDiscountCoupon?: boolean
  /** The line's promotion is recalculated with every coupon. */
  actFirstCouponEnabled?: boolean
  doubleDiscountModeId?: number
  /** The line's own promotion, while that of the whole order replaces it. */
  replacedActivity?: Activity
  /** Its promotion was removed: none is applied automatically any more. */
  wantsNoActivity?: boolean
  /** The line's promotion and discount, while a coupon sells it at the regular price. */
  setAside?: SetAside

  /** The line that a gift was given for, or 0. */
  presentFromSeq: number
  /** Of goods: how many gifts may be chosen for a piece. */
  giftsPerUnit?: number
  /** For goods: the gifts that may be chosen. */
  giftSkuIds?: number[]
  /** Of a gift: how many of it go with a piece of its goods. */
  giftPerUnit?: number
  /** Of a gift: the coupon that gives it. */
  giftCouponCode?: string

  packageId?: number
  packageSeq?: number
  packageName?: string
  packageProductCollectionList?: CartLine[]

  sourceBillNo: string
  /** Another size that takes the place of returned goods, at what was paid for them. */
  takesOver?: boolean
  returnReasonId?: number
  returnReasonDtlId?: number
  returnReasonDtlName?: string
  /** The part of the amount that was refunded. */
  refundPayamount?: number
}

/**
 * The kinds of sale, and of a line. This till begins `normal`, `goodsBack`, `group`, `newSize`, `delivery` and `forCoupon`; other
 * clients begin all others, also those that have no name here.
 */
export const saleTypes = {
  /** A line that is given, or bought cheaper beside others. */
  gift: 2,
  /** The sale at the counter, where every visit begins. */
  normal: 4,
  /** A return of sold goods, with or without others in exchange. */
  goodsBack: 5,
  group: 8,
  /** A line that makes the whole order final: none of it can be returned. */
  final: 10,
  forPoints: 13,
  /** Goods can't be added to such a sale at this till. */
  closed: 16,
  /** An exchange for another size. */
  newSize: 19,
  /** Each piece of goods in batches has a line of its own. */
  singlePieces: 20,
  /** Gifts may come from several batches. */
  giftsOfBatches: 21,
  /** Sells what this shop may lack: the customer fetches it at another one, or gets it as a parcel. */
  delivery: 52,
  forCoupon: 110,
  /** The order doesn't list the components of its goods. */
  wholeGoods: 301,
  /** A sale that other clients make from a sold order: its goods can't be chosen from the list. */
  otherOfSoldOrder: 406,
}

/** The kinds of sale to which a rule applies. */
export const salesWith = {
  /** They use the rounding of a sold order, which has settled its benefits. */
  termsOfSoldOrder: [5, 9, 11, 19, 406],
  /** Goods of a known order are returned. */
  sourceOrder: [5, 9, 11, 19],
  returnedGoods: [5, 9, 11],
  /** Lines that were returned: promotions of the whole order don't count them. */
  returnedLines: [9, 11],
  /** The customer is known from the sold order, or doesn't matter: nobody asks for a member. */
  knownCustomer: [9, 11, 16, 19, 406],

  /** Prices were agreed on elsewhere, and can't be typed. */
  fixedPrices: [8, 9, 13, 16, 19, 21, 110, 111, 113, 301, 406],
  /** Groups pay what was agreed, and a return what was paid. */
  noMemberPrices: [8, 9],
  /** Regular-price plans hold, and promotions of the whole order. */
  pricePlans: [4, 5, 20, 52],
  noLinePromotions: [8, 16, 19, 55, 110],
  /** Goods are sold without promotions of their own: `hasNoOffers`. */
  noOffers: [8, 9, 11, 19],

  /** A member's coupons and points can't be used. */
  noBenefits: [5, 8, 9, 19, 55],
  /** Coupons and points are reserved for the sale until it is paid. */
  reservedBenefits: [4, 20, 52],
  /** Fans' coupons of a brand's own member system aren't checked. */
  noBrandCoupons: [5, 9, 11, 19, 404, 405, 406],
  /** Nothing is used up: coupons aren't written off, and points of other systems aren't booked. */
  noWriteOff: [5, 9, 11, 19, 21, 404, 405, 406],
  shoppingCredit: [4, 6, 20, 21, 52],

  /** There are limits on how many pieces of some goods may be bought. */
  purchaseLimits: [4, 5, 10, 11, 20, 52],
  /** The customer is called by a code once the kitchen has made the new goods, as for a normal sale. */
  pickupCode: [5, 19, 110],
  /** Batches are chosen at the counter. */
  batches: [4, 5, 8, 9, 10, 11, 13, 19, 21, 31, 52, 110],
  /** A code that names one piece is asked for in place of the barcode. */
  uniqueCodes: [4, 5, 8, 9, 10, 11, 12, 19, 110],
}

export const isPromoted = (line: CartLine) => line.activiteId > 0 || line.activiteId1 > 0

/** Whether goods are returned without the order that they were sold with. */
export const isManualReturn = () => salesWith.returnedGoods.includes(sale.currentSalesType) && !sale.returnGoodsDatas

export const isDelivery = () => sale.currentSalesType === saleTypes.delivery

export const cart = () => sale.commodityCollectionData
/** The order's header. */
export const order = (): Readonly<Order> => sale.POSMainTableData

const text = (value: unknown) => (value == null ? '' : String(value))

/** The till that is signed in, or was: its shop and counter, and who sells there. */
export function till(login: TillLogin = state.posLogin ?? {}) {
  return {
    ouId: Number(login.organizationID) || 0,
    ouCode: text(login.organizationalCode),
    ouName: text(login.organizationName),
    shopId: Number(login.shopID) || 0,
    shopCode: text(login.shopCode),
    shopName: text(login.shopName),
    stockId: Number(login.stockID) || 0,
    opAreaId: Number(login.opAreaId) || 0,
    counterId: Number(login.counterId) || 0,
    counterName: text(login.counterName),
    cashierId: Number(login.employeeTypeID) || 0,
    cashierName: text(login.employeeTypeName),
    shiftId: Number(login.shiftsId) || 0,
    shiftCode: text(login.shifts),
    shiftName: text(login.shiftsName),
  }
}

export type { Employee } from '@/store'
/** The ways to pay here. */
export const methods = () => state.PaymentManagementData
export const salesman = () => state.salesman
