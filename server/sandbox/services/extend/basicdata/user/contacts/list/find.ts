import { service } from '../../../../../../service'
import { accounts } from '../../../../../../wholesale/accounts'

export default service('everybody', { userContacts: accounts.list })
