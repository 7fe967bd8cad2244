import type { Account } from '../world/people'

const names = [
  'NormalSales',
  'ChangeDiscountSales',
  'ChangeAmountSales',
  'CommodityFilePrice',
  'PosVipRechargeRefund',
  // Whoever hands over is reminded of it.
  'SdPosShiftHandover',
]
/** The staff of franchisees, and people who only help out in a shop, may not change prices. */
const withheld: Record<string, string[]> = {
  customer: ['ChangeDiscountSales', 'ChangeAmountSales', 'BusinessHoursEnded'],
  area: ['ChangeDiscountSales', 'ChangeAmountSales'],
}

/** The user's rights at a till: 1 yes, 0 no. The tiles of its menu have no names there, and can only be refused. */
export const tillRights = ({ userCode, lacks = [] }: Pick<Account, 'userCode' | 'lacks'>) => ({
  ...Object.fromEntries(names.map((name) => [name, 1])),
  ...Object.fromEntries([...lacks, ...(withheld[userCode] ?? [])].map((name) => [name, 0])),
})
