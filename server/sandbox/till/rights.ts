import type { Account } from '../world/people'

const names = ['NormalSales', 'ChangeDiscountSales', 'ChangeAmountSales', 'CommodityFilePrice', 'PosVipRechargeRefund']
/** A franchisee's staff sells at the chain's prices. */
const withheld: Record<string, string[]> = { customer: ['ChangeDiscountSales', 'ChangeAmountSales'] }

/** What somebody may do at a till: 1 yes, 0 no. */
export const tillRights = ({ userCode }: Pick<Account, 'userCode'>) =>
  Object.fromEntries(names.map((name) => [name, withheld[userCode]?.includes(name) ? 0 : 1]))
