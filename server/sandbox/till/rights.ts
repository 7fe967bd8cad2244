import type { Account } from '../world/people'

const names = [
  'NormalSales',
  'ChangeDiscountSales',
  'ChangeAmountSales',
  'CommodityFilePrice',
  'PosVipRechargeRefund',
  // What a till's menu offers.
  'abnormalRefund',
  'hangingOrder',
  'shiftSwitching',
  'BusinessHoursEnded',
  'SystemFunctionStatus',
  'scanCodeToOrder',
  'onDutyInquiry',
  'priceInventoryInquiry',
  'estimateClarifyPage',
  'remoteReturn',
  'voucherCollectionCenter',
  'giftCardSales',
  'appMemberrecharge',
  'ScanCodeVerification',
  'groupPurchase',
  'SdPosShiftHandover',
  'shiftPaymentOrder',
  'printSetting',
  'logTracker',
  'ReturnWithoutReceipt',
  'exchangeCoupon',
  'outOfStockSales',
]
/** The staff of franchisees, and people who only help out in a shop, may not change prices. */
const withheld: Record<string, string[]> = {
  customer: ['ChangeDiscountSales', 'ChangeAmountSales', 'BusinessHoursEnded'],
  area: ['ChangeDiscountSales', 'ChangeAmountSales'],
}

/** The user's rights at a till: 1 yes, 0 no. */
export const tillRights = ({ userCode, lacks = [] }: Pick<Account, 'userCode' | 'lacks'>) =>
  Object.fromEntries(names.map((name) => [name, [...lacks, ...(withheld[userCode] ?? [])].includes(name) ? 0 : 1]))
