import { balances, orderBalances, transactions } from '../../book/buyOutReport'
import { service } from '../../service'

export default service(['Report'], {
  QueryAllBalance: balances,
  QueryAllDtlBalance: orderBalances,
  QueryAllOrderDay: transactions,
})
