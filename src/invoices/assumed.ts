/**
 * The platforms on which the office takes an invoice back, on some once the cashier has confirmed it. That 5 and 10 answer
 * `InvoiceReq/BatchSendAudit` like 7 is assumed: else the old invoice stays valid after a return.
 */
export const platforms: Record<number, { asks: boolean }> = {
  5: { asks: true },
  7: { asks: false },
  10: { asks: true },
}
