import { total } from '../engine/views'
import type { Fields } from '../service'
import type { World } from '../world'

/** The number that a gateway gives to a counter. */
export const numberAtGateway = (counterId: unknown) => `TN${String(counterId)}`
/** The counters whose number is stored with them, so that their next user needn't ask for it. */
export const numberedCounters = (world: Pick<World, 'keep'>) => world.keep('numberedCounters', () => new Set<number>())
/** The part of a wallet's payment that the shop keeps, in percent. The chain gets the rest. */
export const shopShare = 95

/** Each shop has two tills; the first is the usual one. */
export const counters = (world: Pick<World, 'shops' | 'keep'>) =>
  world.shops.flatMap((shop) =>
    [1, 2].map((number) => ({
      id: shop.id * 10 + number,
      counterName: `${number} 号收银台`,
      counterCode: `C${shop.id}${number}`,
      shopID: shop.id,
      isDefault: number === 1,
      terminalNo: `T${shop.id}${number}`,
      allinpayTerminalNumber: numberedCounters(world).has(shop.id * 10 + number)
        ? numberAtGateway(shop.id * 10 + number)
        : '',
      status: 1,
    })),
  )

const day = '2000-01-01T'
/** The shifts cover the whole day by the till's clock, so that the till can be tried at any hour. */
export const shifts = [
  {
    id: 1,
    classCode: 'A',
    className: '早班',
    startTime: `${day}00:00:00`,
    endTime: `${day}15:00:00`,
    status: 1,
  },
  {
    id: 2,
    classCode: 'B',
    className: '晚班',
    startTime: `${day}15:00:01`,
    endTime: `${day}23:59:59`,
    status: 1,
  },
]

const currency = (
  id: number,
  currencyCode: string,
  currencyName: string,
  symbol: string,
  fixExrateValue: number,
  faceValues: number[],
) => ({
  id,
  currencyId: id,
  currencyCode,
  currencyName,
  symbol,
  currencySymbol: symbol,
  fixExrateValue,
  exrateModeValue: '*',
  increment: 0.01,
  faceValues,
  faceValue: faceValues,
})

/** The retailer's own currency comes first. Shops near the port take dollars too; euros have no rate yet. */
export const currencies = [
  currency(1, 'CNY', '人民币', '¥', 1, [100, 50, 20, 10, 5, 1, 0.5, 0.1]),
  currency(2, 'USD', '美元', '$', 7.1, [100, 50, 20, 10, 5, 1]),
  currency(3, 'EUR', '欧元', '€', 0, []),
]

interface Method {
  payTypeid: number
  paymentName: string
  currency?: number
  /** Customers pay this way at home, on the mall's page, so no shop accepts it. */
  isOnline?: true
}
/** 0 cash, 1 cards whose terminal stands apart, 2 and 3 the two wallets, 4 a member's account, 5 coupons, 6 points, 8 fans' coupons, 9 the mall's vouchers, 11 gift cards, 12 taken by hand, 15 shopping credit, 16 any wallet. */
const methods: Method[] = [
  { payTypeid: 0, paymentName: '现金' },
  { payTypeid: 12, paymentName: '银行卡' },
  { payTypeid: 12, paymentName: '购物卡' },
  { payTypeid: 2, paymentName: '支付宝' },
  { payTypeid: 3, paymentName: '微信' },
  { payTypeid: 16, paymentName: '聚合支付' },
  { payTypeid: 0, paymentName: '美元现金', currency: 2 },
  { payTypeid: 12, paymentName: '外币卡', currency: 2 },
  { payTypeid: 5, paymentName: '优惠券' },
  { payTypeid: 6, paymentName: '积分' },
  { payTypeid: 11, paymentName: '礼品卡' },
  { payTypeid: 4, paymentName: '会员储值' },
  { payTypeid: 8, paymentName: '粉丝优惠券' },
  { payTypeid: 9, paymentName: '商场券' },
  { payTypeid: 15, paymentName: '购物金' },
  { payTypeid: 1, paymentName: '信用卡' },
  { payTypeid: 3, paymentName: '商城微信', isOnline: true },
]

/** Coupons, points and fans' coupons are discounts; everything else is money. */
export const isMoney = ({ payTypeId }: Fields) => ![5, 6, 8].includes(Number(payTypeId))
/** The part of an order that was paid in money. */
export const moneyOf = (payments: Fields[]) => total(payments.filter(isMoney), 'amount')

/** Coupons, points and cards can't be invoiced again. */
const notInvoiced = [5, 6, 8, 9, 11]

const icons: Record<number, string> = { 0: 'cash', 2: 'Alipay', 3: 'Wechat' }

/** All payment methods, because old orders may name some that the shops no longer accept. */
export const paymentMethods = methods.map(({ payTypeid, paymentName, currency: currencyId = 1, isOnline }, index) => {
  const { currencyName, currencyCode, symbol, fixExrateValue, exrateModeValue, faceValues } = currencies.find(
    (one) => one.id === currencyId,
  )!
  return {
    id: 901 + index,
    payTypeid,
    payTypeCode: icons[payTypeid] ?? 'other',
    paymentCode: `P${901 + index}`,
    paymentName,
    currencyId,
    currencyName,
    currencyCode,
    currencySymbol: symbol,
    faceValues,
    fixExrateValue,
    exrateModeValue,
    isJoinPayamountCalc: true,
    integralCalculateEnabled: true,
    performanceAmountEnabled: true,
    invoiceAmountEnabled: !notInvoiced.includes(payTypeid),
    seq: index + 1,
    remark: '',
    isShoppingPartUse: payTypeid === 15,
    isOnline: !!isOnline,
    status: 1,
  }
})

/** The kinds that the shops take. */
export const acceptedPayTypes = (world: Pick<World, 'keep'>) =>
  world.keep('waysToPay', () => new Set(methods.map(({ payTypeid }) => payTypeid)))
