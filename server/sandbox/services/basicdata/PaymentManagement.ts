import { service } from '../../service'
import { paymentMethods } from '../../till/tills'
import { atTill } from '../../till/access'

export default service(atTill(), {
  GetPaymentListForPos({ input }) {
    const kinds = (input.payTypeid as unknown[] | undefined)?.map(Number) ?? []
    return paymentMethods.filter((method) => !kinds.length || kinds.includes(method.payTypeid))
  },
})
