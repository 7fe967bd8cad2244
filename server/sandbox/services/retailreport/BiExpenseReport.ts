import { updatedNow } from '../../book/salesByTime'
import { expensesOfShop, expensesOfShops, expenseTotal } from '../../book/expenseReport'
import { areasAsked } from '../../book/profit'
import { service } from '../../service'

export default service(['Report'], {
  GetUpdateDateTime: updatedNow,
  GetShopSumAmount: expenseTotal,
  GetOpAreaList: areasAsked,
  GetShopList: expensesOfShops,
  GetShopInfo: expensesOfShop,
})
