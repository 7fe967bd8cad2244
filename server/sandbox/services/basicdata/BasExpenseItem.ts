import { expenseItems } from '../../finance/expenseItems'
import { paged, service } from '../../service'

export default service({ GetAllData: ({ input }) => paged(expenseItems, input) })
