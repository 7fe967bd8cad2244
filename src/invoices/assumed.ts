import { call } from '@/api'

/**
 * The platforms on which the office cancels an invoice, on some only after the cashier has confirmed it. It is assumed that 5
 * and 10 answer `InvoiceReq/BatchSendAudit` like 7. Otherwise the old invoice stays valid after a return.
 */
export const platforms: Record<number, { asks: boolean }> = {
  5: { asks: true },
  7: { asks: false },
  10: { asks: true },
}

/** States in which there is no invoice to cancel: 2 failed, 6 withdrawn, 8 cancelled already. The names of 6 and 8 are assumed. */
export const withoutInvoice = [2, 6, 8]

export const GetPosPaoShuiBaoStatus = (billCode: string) =>
  call.get<{ status: number; reqId: number } | null>('elecinvoice', 'InvoiceReq/GetPosPaoShuiBaoStatus', { billCode })
