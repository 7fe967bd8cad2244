import { bestArea, bestClerk, bestProduct, bestShop, memberProfile, salesByShopType } from '../../book/companyReport'
import { areasOfGoods, goodsRanking, shopsOfGoods } from '../../book/goodsRankings'
import { areaRanking, clerkRanking, shopRanking } from '../../book/rankings'
import {
  companyTargets,
  effects,
  effectsOfShops,
  physicalShops,
  shopCounts,
  shopsOfValue,
  storeDetails,
} from '../../book/stores'
import { membersOfPeriod } from '../../book/memberList'
import { classes, wholesaleByClass, wholesaleDetails, wholesaleRanking } from '../../book/wholesaleReport'
import { service } from '../../service'

export default service(['APPBI'], {
  SalesAmountForShopType: salesByShopType,
  ChannelSalesSummary: wholesaleByClass,
  SearchMemberProfile: memberProfile,
  ChampionListForOp: bestArea,
  ChampionListForShop: bestShop,
  ChampionListForProduct: bestProduct,
  ChampionListForEmployye: bestClerk,
  SearchSalesTargetDetailsByOp: areaRanking,
  SearchSalesTargetDetails: shopRanking,
  EmployyeDetails: clerkRanking,
  ProductSalesRanking: goodsRanking,
  ProductSalesRankingDetails: areasOfGoods,
  ProductSalesRankingDetailsByOpArea: shopsOfGoods,
  SearchClass: classes,
  SearchWholesaleSalesDetails: wholesaleDetails,
  WholesaleSalesoOpareaRank: wholesaleRanking('theatre'),
  WholesaleSalesoAdareaRank: wholesaleRanking('province'),
  WholesaleSalesoShopRank: wholesaleRanking('customer'),
  SerchShopCount: shopCounts,
  SearchShopDataDetails: storeDetails,
  PhysicalShopData: physicalShops,
  PhysicalShopDataDetails: shopsOfValue,
  SearchSalesTarget: companyTargets,
  SearchHumanEffect: effects,
  SearchHumanEffectDetails: effectsOfShops,
  SearchMemberDetails: membersOfPeriod,
})
