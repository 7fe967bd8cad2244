/** A picture or film that the chain or the shop shows to customers. */
export interface Media {
  /** 1 a picture, 2 a film. */
  spaceTypeId: number
  isShow: boolean
  pathUrl: string
  /** How long a picture is shown. */
  slideshowSecond?: number
  seq?: number
  ouId?: number
}

/** A line of the cart as the customer sees it. */
export interface ShownLine {
  saleTypeID: number
  skuName: string
  /** Amounts are shown as they are sent. */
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

/** Everything that the customer's screen shows, until the next record comes. */
export interface CustomerDisplayData {
  currencySymbol: string
  allCollection: ShownLine[]
  /** 1 a plain background, 2 the chain's pictures, 3 the cart beside the shop's own. */
  type: 1 | 2 | 3
  bottomTotalInformation: {
    totalQuantity: number
    totalSum: number | string
    amountPayable: number | string
    preferentialAmount: number | string
  }
  /** Texts that replace the Chinese ones. */
  POSCashRegisterLanguage: Record<string, string>
  posDualScrpv: Media[]
  salesTypeStatus?: { isShowDiscount?: boolean }
}
