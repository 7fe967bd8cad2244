import { service } from '../../service'
import { atTill } from '../../till/access'

const socks = 1022

/** The goods without a supply price. */
export default service(atTill(), {
  ProductVerification: ({ input }) => (input.productId as unknown[]).map(Number).filter((id) => id === socks),
})
