import { service } from '../../service'
import { paymentMethods, waysToPay } from '../../till/tills'
import { atTill } from '../../till/access'

export default service(atTill(), {
  GetPaymentListForPos({ input, world }) {
    const kinds = (input.payTypeid as unknown[] | undefined)?.map(Number) ?? []
    const taken = paymentMethods.filter(
      ({ payTypeid, isOnline }) =>
        !isOnline && waysToPay(world).has(payTypeid) && (!kinds.length || kinds.includes(payTypeid)),
    )
    // If a member belongs to another company, the purchase is paid into that company's wallet, which the shop doesn't
    // accept otherwise.
    return Number(input.memberOuId) === Number(input.ouId)
      ? taken
      : taken.map((method) =>
          method.payTypeid === 2 ? { ...method, id: 951, paymentCode: 'P951', paymentName: '华南支付宝' } : method,
        )
  },
})
