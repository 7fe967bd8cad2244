import { updatedNow } from '../../book/byTime'
import {
  customerPrices, discounts, floorEffects, headline, indicators, memberGoods, memberPieces, memberSales, memberSeveral, memberShares, nationalRanking, operations, performanceByBrand, performanceByClerk, performanceByDay,
  salesByMonth, severalRates, shopsByTarget, staffEffects, targetsByMonth,
} from '../../book/shopMonth'
import { service } from '../../service'

/** A shop and a month. */
export default service({
  GetCrmServerIsOpen: () => true, GetUpdateDateTime: updatedNow,
  GetShopTargetSum: shopsByTarget, GetShopTargetFirst: headline,
  GetTradeInfo: operations, GetTradeOuInfo: nationalRanking, GetTradeMonthIndex: targetsByMonth, GetTradeYearToNow: salesByMonth, GetTradeNowMonth: discounts, GetTradeNowMonthJointRate: severalRates,
  GetTradeNowMonthCustomerPrice: customerPrices, GetTradeNowMonthFlatEffect: floorEffects, GetTradeNowMonthHumanEfficiency: staffEffects,
  GetShopInfo: indicators, GetShopPerformanceInfo: performanceByDay, GetShopBrandPerformance: performanceByBrand, GetEmpShopInfo: performanceByClerk,
  GetVipReport: memberSales, GetVipProductTop10: memberGoods, GetVipJointRate: memberPieces, GetVipJointNumber: memberSeveral, GetVipSaleReport: memberShares,
})
