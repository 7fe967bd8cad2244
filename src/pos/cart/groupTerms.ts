import { sale } from '../sale/state'
import { saleTypes } from '../sale/sale'

/** What the sale needs of a group's application. */
export interface GroupTerms {
  id: number
  billCode: string
  customer: string
  /** 1 one discount for all goods of its brands, 2 goods with a price each. */
  restrictTypeId: number
  grouponDiscount: number
  brandIds: number[]
}

export const groupTerms = () => (sale.currentSalesType === saleTypes.group ? sale.groupPurchaseSalesData : null)

/** Whether only agreed goods can be sold. */
export const isLimitedToAgreedGoods = () => Number(groupTerms()?.restrictTypeId) === 2

/** The discount that a group has agreed on for goods of this brand; 1 for none. */
export function negotiatedDiscount(brandId: unknown) {
  const terms = groupTerms()
  return Number(terms?.restrictTypeId) === 1 && terms!.brandIds.includes(Number(brandId)) ? terms!.grouponDiscount : 1
}
