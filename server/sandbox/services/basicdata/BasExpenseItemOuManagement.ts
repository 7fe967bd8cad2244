import { chosenExpenseItems } from '../../finance/expenseItems'
import { paged, service } from '../../service'

export default service(['APPFinance'], {
  GetAllData: ({ input, world }) =>
    paged(Number([input.ouId].flat()[0]) === world.group.ouId ? chosenExpenseItems : [], input),
})
