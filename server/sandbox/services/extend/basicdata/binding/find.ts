import { service } from '../../../../service'
import { accounts } from '../../../../wholesale/accounts'

export default service('everybody', { customers: accounts.customersOfPhone, users: accounts.users })
