import { expenseItems } from '../../finance/expenseItems'
import { paged, service } from '../../service'

export default service(['APPFinance'], { GetAllData: ({ input }) => paged(expenseItems, input) })
