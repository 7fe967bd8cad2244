import { service } from '../../service'
import { paymentMethods, acceptedPayTypes } from '../../till/tills'
import { atTill } from '../../till/access'

export default service(atTill(), {
  GetPaymentListForPos({ input, world }) {
    const kinds = (input.payTypeid as unknown[] | undefined)?.map(Number) ?? []
    const acceptedMethods = paymentMethods.filter(
      ({ payTypeid, isOnline }) =>
        !isOnline && acceptedPayTypes(world).has(payTypeid) && (!kinds.length || kinds.includes(payTypeid)),
    )
    // If a member belongs to another company, the purchase is paid into that company's wallet, which the shop doesn't
    // accept otherwise.
    return Number(input.memberOuId) === Number(input.ouId)
      ? acceptedMethods
      : acceptedMethods.map((method) =>
          method.payTypeid === 2 ? { ...method, id: 951, paymentCode: 'P951', paymentName: '华南支付宝' } : method,
        )
  },
})
