/**
 * Requests that no contract names yet. The sandbox serves them as they stand here; with the settlement service and the
 * receipt service they have to be agreed on.
 */
export const assumed = {
  /** A shop's targets of a month, whole, as `GetMonthInfo` gives them back. */
  createTarget: 'ScShopMonthTarget/Create',
  updateTarget: 'ScShopMonthTarget/Update',
  /** The sales behind a day's payment for goods. */
  paymentDetails: 'ScGoodsPaymentSettlementOrder/GetGoodsPaymentDtl',
  /** A top-up of a deposit: what is offered, its order with the address to pay at, how it stands, and all of them. */
  rechargeOffers: 'ScShopRecharge/GetActivities',
  createRecharge: 'ScShopRecharge/Create',
  recharge: 'ScShopRecharge/Get',
  recharges: 'ScShopRecharge/GetAll',
  /** What organisations may take part in. */
  events: 'ScActivitySquare/GetAll',
  /** Organisations with deliveries that a customer has still to confirm. */
  receiptsOfCustomer: '/receipt/confirmation/query/app/summary',
  /** The lines of deliveries. Each names its bill by `saleBillConfirmId`. */
  receiptLines: '/receipt/confirmation/query/detail',
  confirmReceipts: '/receipt/confirmation/confirm',
} as const
