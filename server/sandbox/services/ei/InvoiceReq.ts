import { paged, service } from '../../service'
import { invoiceOf, invoices, invoiceView, requestInvoice, sendToReview, withdraw } from '../../till/invoices'

export default service({
  AppCreateReqInvoice: ({ input, world }) => requestInvoice(world, input),
  GetAll: ({ input, world }) =>
    paged(
      invoices(world)
        .filter(
          ({ posBillCode, shopId }) =>
            posBillCode === input.posBillCode && (input.shopIds as number[]).includes(shopId),
        )
        .map(invoiceView),
      input,
    ),
  GetInvoicePosOrderCode({ input, world }) {
    const request = invoiceOf(world, input.billCode)
    return request ? invoiceView(request) : null
  },
  GetPosPaoShuiBaoStatus({ input, world }) {
    const request = invoiceOf(world, input.billCode)
    return request ? { status: request.billingStatus, reqId: request.id } : null
  },
  CancelReqInvoice: ({ input, world }) => withdraw(world, input.reqId, [2]),
  PiaoShuiBaoCancelInvoice: ({ input, world }) => withdraw(world, input.reqId, [3]),
  BatchSendAudit: ({ input, world }) => sendToReview(world, input),
})
