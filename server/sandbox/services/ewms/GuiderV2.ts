import { homePage, indicator, monthDetail } from '../../guider/figures'
import { service } from '../../service'

export default service(['guider'], {
  HomePage: homePage,
  MonthDetail: monthDetail,
  Bill: indicator('bills'),
  Sale: indicator('amount'),
  Performance: indicator('amount'),
  Fan: indicator('fans'),
  Member: indicator('members'),
})
