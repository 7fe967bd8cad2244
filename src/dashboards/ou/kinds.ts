/** An organisation whose figures are shown, with further fields of its tree. */
export interface Ou {
  ouId: number
  ouName: string
  [field: string]: unknown
}

/** The page behind a section: a report of the app, or one of the chain's pages. Without a module it is open to everybody. */
type Section = 'sales' | 'gross' | 'groupGross' | 'cans' | 'members' | 'penetration' | 'contribution'
type Card = 'isShowReconciliation' | 'isShowGoods' | 'isShowList'

export interface OuKind {
  /** Shows the sales of the month and the year, profit and rent. */
  isWhole?: boolean
  hasMonths?: boolean
  /** Begins with the first organisation of the real installation's tree, not with the user's own. */
  fromTree?: boolean
  /** Only organisations without others below them can be chosen. */
  onlyLeaves?: boolean
  /** Further fields of the request, beside the organisation. */
  handed: { formSalesMan: true } | { isHomePage: true }
  inquiry: string
  pages: Record<'cans' | 'members' | 'penetration' | 'contribution', string>
  codes: Partial<Record<Section, string>> & Record<Card, string>
}

/** Named like the modules of salespeople and province managers, which are older than the pages they open. */
const ofSalesmen = {
  isShowReconciliation: 'confirmGoodsBusiness',
  isShowGoods: 'salesCustomerReconciliationSaleMan',
  isShowList: 'serviceListSaleMan',
}
const usualPages = {
  cans: 'coreMilkPowderFollowUp',
  members: 'memberData',
  penetration: 'kindPenetration',
  contribution: 'memberContributions',
}
const inquiry = '/pages/Report/RetailInquiry/'

export const ouKinds = {
  group: {
    isWhole: true,
    hasMonths: true,
    handed: { isHomePage: true },
    inquiry: `${inquiry}RetailInquiry`,
    pages: usualPages,
    codes: {
      sales: 'appRetailAnlyize',
      groupGross: 'SalesMargin',
      gross: 'salesMarginOrg',
      cans: 'CoreMilkPowderFollow',
      members: 'vipDataSource',
      penetration: 'classPermeability',
      contribution: 'memberContributions',
      isShowReconciliation: 'payCustomerStatement',
      isShowGoods: 'receiptConfirmMobile',
      isShowList: 'finicalServiceList',
    },
  },
  province: {
    hasMonths: true,
    onlyLeaves: true,
    handed: { formSalesMan: true },
    inquiry: `${inquiry}salesManRetailInquiryProvinceManager`,
    pages: usualPages,
    codes: {
      sales: 'retailAnalysisSalesProvinceManager',
      cans: 'CoreMilkPowderFollow',
      members: 'vipDataSource',
      penetration: 'classPermeability',
      ...ofSalesmen,
    },
  },
  salesman: {
    fromTree: true,
    handed: { formSalesMan: true },
    inquiry: `${inquiry}salesManRetailInquiry`,
    pages: {
      cans: 'salesCoreMilkPowderFollowUp',
      members: 'salesMemberData',
      penetration: 'salesProductPenetration',
      contribution: 'memberContributionsSalesman',
    },
    codes: {
      sales: 'retailAnalysisSalesPerson',
      cans: 'coreMilkAppSalesMan',
      members: 'memberDataSaleMan',
      penetration: 'categoryPenetrationRateSaleMan',
      ...ofSalesmen,
    },
  },
} satisfies Record<string, OuKind>
