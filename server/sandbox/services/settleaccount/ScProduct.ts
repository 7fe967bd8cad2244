import { service } from '../../service'

/** Which of these goods have no supply price. */
export default service({ ProductVerification: () => [] })
