import { expenseCalls } from '../../finance/expenses'
import { service } from '../../service'

export default service(['APPFinance'], expenseCalls)
