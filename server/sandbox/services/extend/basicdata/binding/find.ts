import { service } from '../../../../service'
import { accounts } from '../../../../wholesale/accounts'

export default service({ customers: accounts.customersOfPhone, users: accounts.users })
