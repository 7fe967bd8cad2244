import type { Account } from '../world/people'

const names = [
  'NormalSales',
  'ChangeDiscountSales',
  'ChangeAmountSales',
  'CommodityFilePrice',
  'PosVipRechargeRefund',
  // With this right, users are reminded of the handover.
  'SdPosShiftHandover',
]
/** The staff of franchisees, and people who only help out in a shop, may not change prices. */
const withheld: Record<string, string[]> = {
  customer: ['ChangeDiscountSales', 'ChangeAmountSales', 'BusinessHoursEnded'],
  area: ['ChangeDiscountSales', 'ChangeAmountSales'],
}

/** The user's rights at a till: 1 yes, 0 no. Those for tiles of the till's menu are only listed if they are refused. */
export const tillRights = ({ userCode, lacks = [] }: Pick<Account, 'userCode' | 'lacks'>) => ({
  ...Object.fromEntries(names.map((name) => [name, 1])),
  ...Object.fromEntries([...lacks, ...(withheld[userCode] ?? [])].map((name) => [name, 0])),
})
