/** The tills' kinds of sale, by number. */
export const saleTypeNames: Record<number, string> = {
  4: '正常销售',
  5: '退换货',
  8: '团购',
  19: '同款换码',
  52: '缺货销售',
  110: '兑换券',
}
export const normalSale = 4
export const groupSale = 8
export const deliverySale = 52
export const sizeExchange = 19
export const couponSale = 110
