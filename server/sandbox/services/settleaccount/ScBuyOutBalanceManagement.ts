import { balances, orderBalances, transactions } from '../../book/buyOutReport'
import { service } from '../../service'

export default service({ QueryAllBalance: balances, QueryAllDtlBalance: orderBalances, QueryAllOrderDay: transactions })
