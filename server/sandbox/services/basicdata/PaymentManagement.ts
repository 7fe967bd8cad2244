import { service } from '../../service'
import { paymentMethods, waysToPay } from '../../till/tills'
import { atTill } from '../../till/access'

export default service(atTill(), {
  GetPaymentListForPos({ input, world }) {
    const kinds = (input.payTypeid as unknown[] | undefined)?.map(Number) ?? []
    return paymentMethods.filter(
      ({ payTypeid }) => waysToPay(world).has(payTypeid) && (!kinds.length || kinds.includes(payTypeid)),
    )
  },
})
