import { stockAccounts } from '../../inventory/accounts'
import { service } from '../../service'

export default service(['Report'], { Query: stockAccounts })
