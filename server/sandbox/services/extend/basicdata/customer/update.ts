import { service } from '../../../../service'
import { accounts } from '../../../../wholesale/accounts'

export default service('everybody', { phone: accounts.setPhone, regAddress: accounts.setRegAddress })
