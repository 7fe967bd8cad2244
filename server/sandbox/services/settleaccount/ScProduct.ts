import { service } from '../../service'
import { atTill } from '../../till/access'

/** The goods without a supply price: none. */
export default service(atTill(), { ProductVerification: () => [] })
