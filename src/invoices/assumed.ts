import { call } from '@/api'

/**
 * The platforms on which the office takes an invoice back, on some once the cashier has confirmed it. That 5 and 10 answer
 * `InvoiceReq/BatchSendAudit` like 7 is assumed: else the old invoice stays valid after a return.
 */
export const platforms: Record<number, { asks: boolean }> = {
  5: { asks: true },
  7: { asks: false },
  10: { asks: true },
}

/** States without an invoice to take back: 2 it has failed, 6 it was withdrawn, 8 it is taken back. The names of 6 and 8 are assumed. */
export const withoutInvoice = [2, 6, 8]

export const GetPosPaoShuiBaoStatus = (billCode: string) =>
  call.get<{ status: number; reqId: number } | null>('elecinvoice', 'InvoiceReq/GetPosPaoShuiBaoStatus', { billCode })
