import type { Account } from '../world/people'

/** Functions of the chain that are web pages, with their paths. */
const webPages: Record<string, { path: string; isFinerpt?: number }> = {
  appWdz: { path: '/sandbox/partner/' },
  retailData: { path: '/prod/h5Extend/#/retailData' },
  memberFollow: { path: '/prod/h5Extend/#/memberDeliveryFollow' },
  dailyBrief: { path: '/prod/h5Extend/?report=dailyBrief', isFinerpt: 3 },
}

/** The web page of a menu entry. */
export function webPageOf(code: string, origin: string) {
  const page = webPages[code]
  return page && { finerptUrl: origin + page.path, isFinerpt: page.isFinerpt ?? 0 }
}

/** The categories with their menus, by the codes of the modules that allow them. */
const categories: [name: string, menus: [code: string, name: string][]][] = [
  [
    '门店运营',
    [
      ['MPOS', 'POS收银'],
      ['listOfRequirementsForShopTools', '要货申请'],
      ['transferReceiptForShopTools', '到货入库'],
      ['transferOutOfStockForShopTools', '调拨出库'],
      ['stocktakingOrderForShopTools', '盘点'],
      ['priceInventoryInquiryForShopTools', '查价查库存'],
      ['allChannelsInvoiceReviewForShopTools', '线上发货'],
    ],
  ],
  [
    '经营数据',
    [
      ['biReportDay', '每日业绩'],
      ['appshopactualreceipt', '店铺实收'],
      ['retailData', '零售看板'],
      ['salesMan', '业务员看板'],
      ['salesManProvinceManager', '省区经理看板'],
      ['dailyBrief', '经营日报'],
    ],
  ],
  [
    '会员与服务',
    [
      ['memberFollow', '会员跟进'],
      ['guider_quick', '导购快捷入口'],
      ['appWdz', '门店巡检'],
      ['quickSettings', '运营参数'],
      ['notAllowed', '加盟结算'],
    ],
  ],
]

/** The chain's menus; only its own people have any. */
export function chainMenusOf(user: Account, origin: string) {
  if (!user.hasChainMenus) return []
  return categories.map(([name, menus], place) => ({
    id: place + 1,
    name,
    status: true,
    menus: menus.map(([moduleCode, menuName], index) => ({
      id: (place + 1) * 100 + index,
      name: menuName,
      moduleCode,
      status: true,
      menuJson: { moduleCode, moduleName: menuName, url: moduleCode, ...webPageOf(moduleCode, origin) },
    })),
  }))
}
