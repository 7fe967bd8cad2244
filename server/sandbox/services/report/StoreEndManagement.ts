import {
  clerks, effectiveness, effectsByWeek, inventory, membersByWeek, memberSummary, newMembersByWeek, payTypeTotal, products, receipts, returnsByDay, returnsByWeek, returnSummary, salesByDay, salesByWeek,
  salesOf, salesSummary, targets, targetsByDay, targetSummary,
} from '../../book/shopReport'
import { service } from '../../service'

/** One shop and one time. */
export default service({
  SalesSummaryDetails: salesSummary, SalesOverviewByWeek: salesByWeek, SalesOverviewList: salesByDay,
  ShopTargetHomeTotal: targetSummary, ShopTargetTotal: targets, ShopTargetList: targetsByDay,
  ReturnGoodsTotalStore: returnSummary, ReturnGoodsOverviewByWeek: returnsByWeek, ReturnGoodsOverviewList: returnsByDay,
  PayTypeTotal: payTypeTotal, PayTypeOverviewList: receipts,
  InventorySurvey: inventory,
  SearchStoreEffectiveness: effectiveness, StoreEffectivenessByWeek: effectsByWeek, StoreEffectOverviewByCategory: salesOf('categoryName'), StoreEffectOverviewByBrand: salesOf('brandName'),
  MemberSalesTotal: memberSummary, MemberSalesByWeek: membersByWeek, AddMemberSalesByWeek: newMembersByWeek,
  EmployyeDetailsList: clerks, ProductSalesList: products,
})
