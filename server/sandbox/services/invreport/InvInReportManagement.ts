import { statement } from '../../bills/statement'
import { service } from '../../service'

export default service(['ShopTools'], { QueryByBill: (request) => statement(request, 1) })
