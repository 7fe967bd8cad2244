import { bestArea, bestClerk, bestProduct, bestShop, memberProfile, salesByShopType, wholesaleByClass } from '../../book/companyReport'
import { areasOfGoods, goodsRanking, shopsOfGoods } from '../../book/goodsRankings'
import { areaRanking, clerkRanking, shopRanking } from '../../book/rankings'
import { service } from '../../service'

export default service({
  SalesAmountForShopType: salesByShopType, ChannelSalesSummary: wholesaleByClass, SearchMemberProfile: memberProfile,
  ChampionListForOp: bestArea, ChampionListForShop: bestShop, ChampionListForProduct: bestProduct, ChampionListForEmployye: bestClerk,
  SearchSalesTargetDetailsByOp: areaRanking, SearchSalesTargetDetails: shopRanking, EmployyeDetails: clerkRanking,
  ProductSalesRanking: goodsRanking, ProductSalesRankingDetails: areasOfGoods, ProductSalesRankingDetailsByOpArea: shopsOfGoods,
})
