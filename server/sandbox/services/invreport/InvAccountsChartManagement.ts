import { stockAccounts } from '../../inventory/accounts'
import { service } from '../../service'

export default service({ Query: stockAccounts })
