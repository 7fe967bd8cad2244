/**
 * Requests that no contract names yet. The sandbox serves them as they are written here; with the settlement service and the
 * receipt service they have to be agreed on.
 */
export const assumed = {
  /** Saves all of a shop's targets for a month, in the form of `GetMonthInfo`. */
  createTarget: 'ScShopMonthTarget/Create',
  updateTarget: 'ScShopMonthTarget/Update',
  /** The sales behind a day's payment for goods. */
  paymentDetails: 'ScGoodsPaymentSettlementOrder/GetGoodsPaymentDtl',
  /** Topping up a deposit: the amounts on offer, the order with its payment address, its state, and the list of all. */
  rechargeOffers: 'ScShopRecharge/GetActivities',
  createRecharge: 'ScShopRecharge/Create',
  recharge: 'ScShopRecharge/Get',
  recharges: 'ScShopRecharge/GetAll',
  /** What the chain calls the rights to add a shop's expenses of a month, and to change them. */
  addExpenses: 'Create',
  changeExpenses: 'Update',
  /** How a partner's profits give their rates: 0.85 for 85%. */
  profitRates: 'rate',
  /** Activities that organisations can take part in. */
  events: 'ScActivitySquare/GetAll',
  /** Organisations with deliveries that a customer hasn't confirmed yet. */
  receiptsOfCustomer: '/receipt/confirmation/query/app/summary',
  /** The lines of deliveries. Each names its bill by `saleBillConfirmId`. */
  receiptLines: '/receipt/confirmation/query/detail',
  confirmReceipts: '/receipt/confirmation/confirm',
} as const

/** A line of a partner's profits. The service may have the month's share of an expense in another field than `amount`. */
export interface ProfitLine {
  expenseItemName: string
  amount: number
}
