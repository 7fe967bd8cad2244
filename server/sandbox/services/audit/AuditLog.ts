import { billOfPage } from '../../bills/kinds'
import { service, type Fields } from '../../service'
import { feedbacks } from '../../storeTerminal/deliveries'
import { findPaymentOrder } from '../../till/paymentOrders'

export default service({
  /** Who made a bill, and what the reviewers have said since. */
  GetAuditFlowLog({ input, user, world }) {
    if (input.moduleUrl === 'shiftPaymentOrder') return findPaymentOrder(world, input.id).steps
    if (input.moduleUrl === 'signForFeedback')
      return feedbacks(world).find(({ id }) => id === Number(input.id))?.steps ?? []
    const bill = billOfPage({ user, world }, input.moduleUrl, input.id)
    const created = { createdTime: bill.createdTime, userName: bill.createdBy, checkResult: '创建', useTime: '' }
    const steps = ((bill.reviewLog ?? []) as Fields[]).filter((step) => step.pageKey === input.moduleUrl)
    return [created, ...steps.map(({ pageKey: _page, ...step }) => step)]
  },
})
