/** A picture or film that the chain or the shop shows its customers. */
export interface Media {
  /** 1 a picture, 2 a film. */
  spaceTypeId: number
  isShow: boolean
  pathUrl: string
  /** How long a picture stays. */
  slideshowSecond?: number
  seq?: number
  ouId?: number
}

/** What a customer reads of a line of the cart. */
export interface ShownLine {
  saleTypeID: number
  skuName: string
  /** Amounts are shown as they come. */
  retailPrice: number | string
  discount?: number
  payamount: number | string
  qty: number
  activiteId: number
  activiteId1: number
  activityName: string
  activityName1: string
  matchRule: boolean | number
  matchRule1: boolean | number
  img: string
}

/** Everything that the customer's screen shows: it keeps the last one until the next comes. */
export interface CustomerDisplayData {
  currencySymbol: string
  allCollection: ShownLine[]
  /** 1 a quiet background, 2 the chain's pictures, 3 the cart beside the shop's own. */
  type: 1 | 2 | 3
  bottomTotalInformation: {
    totalQuantity: number
    totalSum: number | string
    amountPayable: number | string
    preferentialAmount: number | string
  }
  /** Texts in place of the Chinese ones. */
  POSCashRegisterLanguage: Record<string, string>
  posDualScrpv: Media[]
  salesTypeStatus?: { isShowDiscount?: boolean }
}
