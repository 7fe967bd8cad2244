import type { Text } from '@/api'

interface Group {
  title: Text
  /** Module codes, in the order in which they are shown. Functions without a right or a page are left out. */
  codes: string[]
  /** Functions without a module: everybody has them. */
  free?: { name: Text; address: string }[]
}

export const functions: Group[] = [
  {
    title: ['shopMonth', '店铺费用与目标'],
    codes: [
      'shopExpense',
      'Monthlyexpensestatement',
      'scExpenseSettlementMonthManagement',
      'monthlyShopPerformanceTarget',
    ],
  },
  { title: ['earned', '佣金与激励'], codes: ['commissionanalysis', 'incentiveAnalysis', 'eventsPlaza'] },
  {
    title: ['goodsAndMoney', '货款与收货'],
    codes: ['dailypaymentStatement', 'receiptConfirmMobile', 'confirmGoodsBusiness'],
    free: [{ name: ['advanceBalance', '预存款余额'], address: '/pages/financial/advanceBalance/index' }],
  },
  {
    title: ['partner', '合伙人'],
    codes: [],
    free: [
      { name: ['partnerProfitStatement', '合伙人利润报表'], address: '/pages/financial/partnerProfitStatement/index' },
      { name: ['withholdingContracts', '代扣签约'], address: '/pages/financial/scPartnerBankManagement/index' },
      { name: ['mallProfitSharing', '商城分润'], address: '/pages/financial/mallFenRun/mallFenRun' },
    ],
  },
]
