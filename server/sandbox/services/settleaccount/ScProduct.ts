import { service } from '../../service'
import { atTill } from '../../till/access'

/** Which of these goods have no supply price. */
export default service(atTill(), { ProductVerification: () => [] })
