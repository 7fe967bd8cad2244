/**
 * Requests that no contract names yet. The sandbox serves them as they are written here; with the settlement service and the
 * receipt service they have to be agreed on.
 */
export const assumed = {
  /** Saves all of a shop's targets for a month, in the form of `GetMonthInfo`. */
  createTarget: 'ScShopMonthTarget/Create',
  updateTarget: 'ScShopMonthTarget/Update',
  /** The sales behind a day's payment for goods: `posList` and `profitsharingList`. With other names the page says 暂无数据. */
  paymentDetails: 'ScGoodsPaymentSettlementOrder/GetGoodsPaymentDtl',
  /** Topping up a deposit: the amounts on offer, the order with its payment address, its state, and the list of all. */
  rechargeOffers: 'ScShopRecharge/GetActivities',
  createRecharge: 'ScShopRecharge/Create',
  recharge: 'ScShopRecharge/Get',
  recharges: 'ScShopRecharge/GetAll',
  /** The format of the rates in a partner's profits: 0.85 for 85%. */
  profitRates: 'rate',
  /** Activities that organisations can take part in. */
  events: 'ScActivitySquare/GetAll',
  /**
   * Organisations with deliveries that a customer hasn't confirmed yet. The service refuses users without the right
   * `receiptConfirmMobile`: otherwise the chain's own people could sign for a customer's goods.
   */
  receiptsOfCustomer: '/receipt/confirmation/query/app/summary',
  /** The lines of the deliveries in `saleBillConfirmId`. */
  receiptLines: '/receipt/confirmation/query/detail',
  confirmReceipts: '/receipt/confirmation/confirm',
  /** The expenses' entry in the chain's map of rights. */
  expenseRights: 'shopExpense',
} as const

/*
 * Rows whose requests are agreed on, but not the names of all fields. With other names their columns are empty.
 */

/**
 * A line of a partner's profit. For a shop's expense it has the share of the month, as in the settlement, for all other lines
 * the amount.
 */
export interface ProfitLine {
  expenseItemName: string
  amortizedAmount?: number
  amount: number
}

/** A change of a shop's deposit. */
export interface DepositChange {
  id: number
  changeTypeName: string
  sBillNo: string
  changeAmount: number
  balanceAmount: number
  changeTime: string
}

/** For an order that tops up a deposit. */
export interface Payable {
  /** The address of its payment page. Without it nobody can pay. */
  payUrl?: string
}

/** The amount that a shop owes for the goods it has sold on a day, and for the service. */
export interface Payment {
  id: number
  billCode: string
  actDateTime: string
  splitAccountStatus: number
  splitAccountStatusName: string
  goodsPaymentAmount: number
  serverAmount: number
  remainingPayableGoodsPaymentAmount: number
  remainingPayableServerAmount: number
}

/** A correction of what a shop owes. Only its two times are agreed on. */
export interface Adjustment {
  billCode: string
  adjustAmount: number
  remark: string
  createdBy: string
  createdTime: string
  checkTime: string
}

/** A payout to a partner. */
export interface Withdrawal {
  id: number
  billCode: string
  amount: number
  createdTime: string
  withdrawalStatus: number
  withdrawalStatusName: string
}

/** An activity of the chain that organisations may join. Its ids and times are agreed on. */
export interface PlazaEvent {
  id: number
  tacticId: number
  ouId: number
  tacticTypeId: number
  tacticTypeName?: string
  activityName: string
  activityDescription?: string
  pictureUrl?: string
  effectiveStart: string
  effectiveEnd: string
  signUpEffectiveEnd: string
  isSignUp?: boolean
}
