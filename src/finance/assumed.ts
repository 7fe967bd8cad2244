/**
 * Requests that no contract names yet. The sandbox serves them as they stand here; with the settlement service and the
 * receipt service they have to be agreed on.
 */
export const assumed = {
  /** A shop's targets of a month, whole, as `GetMonthInfo` gives them back. */
  createTarget: 'ScShopMonthTarget/Create',
  updateTarget: 'ScShopMonthTarget/Update',
  /** Organisations with deliveries that a customer has still to confirm. */
  receiptsOfCustomer: '/receipt/confirmation/query/app/summary',
  /** The lines of deliveries. Each names its bill by `saleBillConfirmId`. */
  receiptLines: '/receipt/confirmation/query/detail',
  confirmReceipts: '/receipt/confirmation/confirm',
} as const
