/** An organisation whose figures are shown, with whatever else its tree says of it. */
export interface Ou {
  ouId: number
  ouName: string
  [field: string]: unknown
}

/** What stands behind a section: a report of the app, or one of the chain's pages. What no module grants is open to all. */
type Section = 'sales' | 'gross' | 'groupGross' | 'cans' | 'members' | 'penetration' | 'contribution'
type Card = 'isShowReconciliation' | 'isShowGoods' | 'isShowList'

export interface OuKind {
  /** Sales of the month and the year are shown, and what was earned and paid in rent. */
  isWhole?: boolean
  hasMonths?: boolean
  /** It begins with the first organisation of the real installation's tree, not with the user's own. */
  fromTree?: boolean
  /** Only organisations without others below them can be chosen. */
  onlyLeaves?: boolean
  /** What the inquiry is told beside the organisation. */
  handed: { formSalesMan: true } | { isHomePage: true }
  inquiry: string
  pages: Record<'cans' | 'members' | 'penetration' | 'contribution', string>
  codes: Partial<Record<Section, string>> & Record<Card, string>
}

/** As the salesman's and the province manager's modules have it: the names are older than what they open. */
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
