import { service } from '../../service'

/** The shops have no wallets yet. */
export default service({ CheakPayFastPayDetailInfo: () => [] })
