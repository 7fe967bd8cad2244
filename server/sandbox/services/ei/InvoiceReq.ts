import { owns } from '../../engine/ownership'
import { paged, service, type Fields, type Asking } from '../../service'
import { invoiceOf, invoices, invoiceView, requestInvoice, sendToReview, withdraw } from '../../till/invoices'
import { atTill } from '../../till/access'

function invoicesAsked({ input, world }: Asking) {
  const ids = [input.reqId ?? [], ((input.reqIds ?? []) as Fields[]).map(({ id }) => id)].flat().map(Number)
  return invoices(world).filter(({ id, posBillCode }) => ids.includes(id) || posBillCode === input.billCode)
}

export default service(atTill(invoicesAsked), {
  AppCreateReqInvoice: ({ input, world }) => requestInvoice(world, input),
  GetAll: (request) => {
    const { input, world } = request
    const { posBillCode: billCode, shopIds } = input
    return paged(
      invoices(world)
        .filter(
          ({ posBillCode, shopId }) =>
            owns(request, { shopId }) && posBillCode === billCode && shopIds.includes(shopId),
        )
        .map(invoiceView),
      input,
    )
  },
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
