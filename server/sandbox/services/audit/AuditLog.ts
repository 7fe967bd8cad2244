import { billOfPage } from '../../bills/kinds'
import { owns } from '../../engine/ownership'
import { refuse, service, type Fields } from '../../service'
import { ownDeliveries } from '../../storeTerminal/feedbacks'
import { findPaymentOrder } from '../../till/paymentOrders'

export default service('everybody', {
  /** Who made a bill, and the steps of its review. */
  GetAuditFlowLog(request) {
    const { input, user, world } = request
    if (input.moduleUrl === 'shiftPaymentOrder') {
      const { shopId, steps } = findPaymentOrder(world, input.id)
      return owns(request, { shopId }) ? steps : refuse('缴款单不存在或已被删除')
    }
    if (input.moduleUrl === 'signForFeedback')
      return ownDeliveries(request).find(({ feedback }) => feedback?.id === Number(input.id))?.feedback?.steps ?? []
    const bill = billOfPage({ user, world }, input.moduleUrl, input.id)
    const created = { createdTime: bill.createdTime, userName: bill.createdBy, checkResult: '创建', useTime: '' }
    const steps = ((bill.reviewLog ?? []) as Fields[]).filter((step) => step.pageKey === input.moduleUrl)
    return [created, ...steps.map(({ pageKey: _page, ...step }) => step)]
  },
})
