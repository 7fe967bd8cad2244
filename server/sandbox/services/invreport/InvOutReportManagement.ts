import { statement } from '../../bills/statement'
import { service } from '../../service'

export default service({ QueryByBill: ({ input, world }) => statement(world, input, -1) })
