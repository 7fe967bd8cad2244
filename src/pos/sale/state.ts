import { reactive } from 'vue'

type Row = Record<string, unknown>

/** An order as the cashier begins it. Amounts that start as "0.00" are texts with two decimals. */
export const newOrder = () => ({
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
  payamount: '0.00',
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
  detailList: [] as Row[],
  consigneeList: [] as Row[],
  scPayList: [] as Row[],
  extList: {} as Row,
  activityList: [] as Row[],
  couponList: [] as Row[],
  collectionList: [] as Row[],
})

/** A sale in which nothing is rung up yet. */
export const posSale = () => ({
  currentSalesType: 4,
  currentSalesTypeName: '正常销售',
  commodityCollectionClick: 0,
  POSMainTableData: newOrder(),
  commodityCollectionData: [] as Row[],
  groupPurchaseSalesData: null as Row | null,
  memberDetail: null as Row | null,
  otherMemberDetail: null as Row | null,
  MemberCenterID: null as number | null,
  respondCode: '',
  /** What that hold is for; "?" while nobody knows whether there is one. */
  heldBenefits: '',
  cashRuleForMember: null as Row | null,
  integralUse: null as Row | null,
  /** The rule by which goods are had for points. */
  integralExchangeCommodity: null as Row | null,
  membershipCoupon: [] as Row[],
  memberDiscountCoupon: null as Row | null,
  fanDiscountCoupon: null as Row | null,
  fanCoupons: [] as Row[],
  marketCoupon: [] as Row[],
  fanOrMembersExchangeCoupon: null as Row | null,
  couponSelectedCollection: [] as Row[],
  couponSelectedType: 1,
  /** Who sells here, while an order on hold is sold in the name of a colleague. */
  salesmanBefore: null as Row | null,
  /** Under which the goods are called out. */
  storemainPageGetfoodCode: '',
  returnGoodsDatas: null as Row | null,
  isReplacement: 1,
  paymentMethodUsed: null as Row | null,
  RegularGiftCard: [] as Row[],
  acticitySearchGoods: null as Row | null,
  ComplimentaryCouponSearchGoods: null as Row | null,
  wholeHasBeenSatisfiedlist: [] as Row[],
  /** The promotion chosen for the whole order, and those of single lines that it took the place of, by their numbers. */
  wholeOrderActivity: null as Row | null,
  replacedActivities: {} as Record<number, Row>,
  /** The whole order's promotion takes the place of the lines' own. */
  activityReplace: false,
  /** Whom the sale's invoice is for, once somebody wants one. */
  invoicedataModel: null as Row | null,
  sdPosCacheorder: null as Row | null,
  sdPosCacheorderConsignees: {
    groupID: 0,
    addressId: 0,
    delivery: '',
    addressTag: '',
    consignee: '',
    consigneeMobile: '',
    consigneePhone: '',
    adAreaLevel1: '',
    adAreaLevel2: '',
    adAreaLevel3: '',
    adAreaLevel4: '',
    isDefault: '',
    completeAddress: '',
    postCode: '',
    posTage: '',
    selfShop: '',
    selfStock: '',
    selfShopName: '',
  } as Row,
})

/** The sale being rung up. All of it ends with its customer. */
export const sale = reactive(posSale())

/** What belongs to the counter and its shop, and outlives the sale. */
export const atCounter = reactive({
  CheakPayFastPayDetailInfo: [] as Row[],
  cloudStorageScheme: {
    groupId: '',
    id: '',
    invShareTemplateId: '',
    isDeleted: '',
    ouId: '',
    orderThreshold: '',
    shopId: '',
    stockId: '',
    tacticId: '',
  } as Row,
  // The customer's screen.
  isopenScreen: false,
  posDualScrpv: [] as Row[],
  groupDualScrpv: [] as Row[],
})
