import { reactive } from 'vue'
import type { Media } from '@/customerScreen'
import type { CashRule, Coupon, FoundCoupon, GiftCard, MallVoucher, Member } from '@/members'
import type { CloudScheme } from '../stock/addresses'
import type { GroupTerms } from '../cart/groupTerms'
import type { Selection } from '../members/benefits'
import type { PointsPayment } from '../members/points'
import type { Activity } from '../cart/activity'
import type { SoldOrder } from '../returns/soldOrder'
import type { Split } from '../returns/sourcePayments'
import type { InvoiceWish } from './invoiceWish'
import type { CartLine, Employee } from './sale'

/** An order as the cashier begins it. Amounts that start as "0.00" are texts with two decimals. */
export const newOrder = () => ({
  /** The id of the order on hold that this sale ends. */
  id: undefined as number | undefined,
  groupId: '' as string | number,
  ouID: '' as string | number,
  shopID: '' as string | number,
  shopName: '',
  stockID: '' as string | number,
  counterID: '' as string | number,
  employeeID: '' as string | number,
  billCode: '',
  billDate: '',
  smallTicketNo: '',
  qty: 0,
  totalAmount: '' as string | number,
  payamount: '0.00' as string | number,
  actualPayamount: '0.00',
  preferentialAmount: '0.00',
  cashier: 0,
  mbCardCode: '',
  cardId: 0,
  amountPayable: 0,
  isPending: false,
  customerName: '',
  phone: '',
  status: 0,
  distriButionModeId: 0,
  selfCollectShopId: 0,
  selfCollectCode: '',
  cashierID: 0,
  employeeName: '',
  memberName: '',
  RoundStyle: '' as string | number,
  InterDigitNum: '' as string | number,
  remark: '',
  performanceAmount: '0.00',
  isVipIntegral: true,
  balanceNumber: '' as string | number,
  currencyOperator: '',
  subsidyAmount: 0,
  usedCouponAmount: 0,
  posOrderCode: '',
  /** The joint gift that the order takes part in. */
  activityId: null as number | null,
  activityCode: '',
  activityName: '',
  usedDepositAmount: '0.00',
  /** Tags that the cashier has given the order. */
  tagList: undefined as { tagId: number; tagName: string }[] | undefined,
  // Filled when the order is sent: until then the sale has them.
  detailList: [] as never[],
  consigneeList: [] as never[],
  scPayList: [] as never[],
  extList: {} as Record<string, never>,
  activityList: [] as never[],
  couponList: [] as never[],
  collectionList: [] as never[],
})
export type Order = ReturnType<typeof newOrder>

/** The delivery of a sale, with the fields that its order has. */
export const newDelivery = () => ({
  groupID: 0,
  addressId: 0,
  /** 1 as a parcel, 2 fetched at another shop; empty until it is chosen. */
  delivery: '' as 1 | 2 | '',
  addressTag: '',
  consignee: '',
  consigneeMobile: '',
  consigneePhone: '',
  adAreaLevel1: '',
  adAreaLevel2: '',
  adAreaLevel3: '',
  adAreaLevel4: '',
  isDefault: '' as boolean | '',
  completeAddress: '',
  postCode: '',
  posTage: '' as number | string,
  selfShop: '' as number | string,
  selfStock: '' as number | string,
  selfShopName: '',
})
export type Delivery = ReturnType<typeof newDelivery>

/** A sale in which nothing is rung up yet. */
export const newSale = () => ({
  currentSalesType: 4,
  currentSalesTypeName: '正常销售',
  /** The id of the line that was touched last. */
  commodityCollectionClick: '',
  POSMainTableData: newOrder(),
  /** The cart. */
  commodityCollectionData: [] as CartLine[],
  groupPurchaseSalesData: null as GroupTerms | null,
  memberDetail: null as Member | null,
  respondCode: '',
  /** The coupons and points that are reserved; "?" while nobody knows whether they are. Devices store it under this name. */
  heldBenefits: '',
  cashRuleForMember: null as CashRule | null,
  integralUse: null as PointsPayment | null,
  /** The rule for buying goods with points. */
  integralExchangeCommodity: null as { tacticCode: string } | null,
  /** The member's coupons in use: those for an amount, and the one of each other kind. */
  membershipCoupon: [] as Coupon[],
  memberDiscountCoupon: null as Coupon | null,
  fanOrMembersExchangeCoupon: null as Coupon | null,
  fanDiscountCoupon: null as FoundCoupon | null,
  fanCoupons: [] as FoundCoupon[],
  marketCoupon: [] as MallVoucher[],
  /** The salesperson to set again after this sale, in which a colleague sells. */
  salesmanBefore: null as Employee | 'nobody' | null,
  /** The code under which the goods are called out. */
  storemainPageGetfoodCode: '',
  /** The sold order whose goods are returned. */
  returnGoodsDatas: null as SoldOrder | null,
  /** In a return without its order: the next piece is taken in exchange, and not returned. */
  takesGoodsInstead: false,
  /** How the returned order's payments are shared between the customer and the new goods. */
  paymentMethodUsed: null as Pick<Split, 'refund' | 'servePurpose'> | null,
  /** The gift cards for which goods cost their regular price. */
  RegularGiftCard: [] as GiftCard[],
  /** The member's coupons and points, from before such a card took their place. */
  freedBenefits: null as Selection | null,
  /** The promotion whose cheaper goods are listed. Nothing here fills `exchangeableQuantity`: `addOnsLeft` counts them. */
  acticitySearchGoods: null as (Activity & { exchangeableQuantity?: number }) | null,
  /** The coupon whose gifts are listed. */
  ComplimentaryCouponSearchGoods: null as { coupon: Coupon } | null,
  wholeHasBeenSatisfiedlist: [] as Activity[],
  /** The promotion chosen for the whole order. */
  wholeOrderActivity: null as Activity | null,
  /** The whole order's promotion takes the place of the lines' own. */
  activityReplace: false,
  /** The buyer named on the invoice, once somebody wants one. */
  invoicedataModel: null as InvoiceWish | null,
  /**
   * The order on hold that this sale ends: its goods as they were fetched and as this till has put them back, and how
   * many pieces of them the kitchen has.
   */
  sdPosCacheorder: null as { id: number; billCode: string; goods?: string[]; placed?: number } | null,
  /** Putting the sale on hold got no answer: an order on hold may exist, under the sale's number. */
  mayBeOnHold: false,
  sdPosCacheorderConsignees: newDelivery(),
  /** When it was left alone (ms), until somebody goes on with it. */
  leftAt: 0,
})
export type Sale = ReturnType<typeof newSale>

/** The sale being rung up. All of it ends with its customer. */
export const sale = reactive(newSale()) as Sale
/** The `sale` of other rooms, which only read it. */
export const readOnlySale: Readonly<Sale> = sale

/** What belongs to the counter and its shop, and outlives the sale. */
export const atCounter = reactive({
  cloudStorageScheme: null as CloudScheme | null,
  // The customer's screen.
  isopenScreen: false,
  posDualScrpv: [] as Media[],
  groupDualScrpv: [] as Media[],
})
