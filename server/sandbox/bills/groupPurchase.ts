import { billsOf } from '../engine/bills'
import type { Bill, BillKind } from '../engine/kind'
import { money } from '../engine/views'
import { refuse, type Fields } from '../service'
import { orders } from '../till/orders'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { brands } from '../world/goods'
import { demoBill } from './demo'
import { checkQuantity } from './sides'
import { checkShop, wholeLists } from './wholeOrder'

/** What a group has agreed on: a total amount with one discount, or single goods, each with its price. */
export const groupKinds: Record<number, string> = { 1: '金额约束', 2: '明细约束' }

const isFraction = (value: unknown) => Number(value) > 0 && Number(value) <= 1

/** What a group may buy in a shop, and at which prices. It is sold at the till. */
export const groupPurchase: BillKind = {
  file: 'groupPurchase',
  prefix: 'TG',
  pageKey: 'groupPurchase',
  status: 'status',
  whose: ({ shopId }) => ({ shopId }),
  header: {
    ouId: 0,
    shopId: 0,
    customer: '',
    manualCode: '',
    billDate: '',
    payTypeId: 0,
    restrictTypeId: 1,
    grouponAmount: 0,
    grouponDiscount: 0,
    unityDiscount: 0,
    remark: '',
    pickupMultipleEnabled: false,
    pickupDateStart: '',
    pickupDateEnd: '',
    sdGrouponReqBrand: [],
  },
  lines: {
    qty: 'qty',
    batch: 'batchNo',
    codes: 'codes',
    sendsAmountAsPrice: true,
    fields: { productProperty: '', discount: 1, payPrice: 0, payamount: 0, retailPrice: 0 },
  },
  lists: wholeLists,
  check(bill, world) {
    checkShop(bill, world)
    if (!String(bill.customer).trim()) refuse('客户不能为空')
    if (!bill.sdGrouponReqBrand.length) refuse('品牌不能为空')
    if (Number(bill.restrictTypeId) === 1 && !(Number(bill.grouponAmount) > 0 && isFraction(bill.grouponDiscount)))
      refuse('团队金额和折扣不正确')
  },
  checkLines(bill, world) {
    const covered = bill.sdGrouponReqBrand.map((brand: Fields) => Number(brand.brandId))
    for (const { skuId, discount } of bill.lines) {
      const sku = catalogue(world).sku(skuId)
      if (!covered.includes(sku.brandId)) refuse(`${sku.productName} 不在申请的品牌内`)
      if (!isFraction(discount)) refuse(`${sku.productName} 的折扣不正确`)
    }
  },
  mayBeEmpty: (bill) => Number(bill.restrictTypeId) === 1,
  isReady(bill) {
    if (Number(bill.restrictTypeId) === 2) checkQuantity(bill.lines, 'qty')
  },
  mayReturn(bill, world) {
    if (orders(world).some((order) => Number(order.grouponReqId) === bill.id)) refuse('已按此申请销售，不能取回')
  },
  demo: (world) =>
    demo.map(([status, daysAgo, customer, terms, goods]) =>
      demoBill(world, groupPurchase, {
        daysAgo,
        userCode: 'manager',
        header: {
          status,
          shopId: 11,
          customer,
          restrictTypeId: goods.length ? 2 : 1,
          sdGrouponReqBrand: brands.map(({ id }) => ({ brandId: id })),
          ...terms,
        },
        goods: [],
        lines: goods.map(([article, qty, discount]) => {
          const { skuId, retailPrice } = catalogue(world).skus[article]
          return {
            skuId,
            qty,
            discount,
            retailPrice,
            payPrice: money(retailPrice * discount),
            payamount: money(money(retailPrice * discount) * qty),
          }
        }),
      }),
    ),
}

const demo: [
  status: number,
  daysAgo: number,
  customer: string,
  terms: object,
  goods: [article: number, qty: number, discount: number][],
][] = [
  [4, 3, '求是小学', { grouponAmount: 5000, grouponDiscount: 0.85 }, []],
  [
    1,
    1,
    '西湖合唱团',
    {},
    [
      [0, 3, 0.8],
      [1, 2, 0.8],
    ],
  ],
]

/** Refuses a group's sale without an agreement, or beyond what was agreed on. */
export function mustBeAgreed(world: World, { saleTypeId, grouponReqId, detailList }: Fields) {
  if (Number(saleTypeId) !== 8) return
  const bill: Bill | undefined = billsOf(world, groupPurchase).find(({ id }) => id === Number(grouponReqId))
  if (bill?.status !== 4) refuse('团购申请未生效，不能销售')
  const earlierOrders = orders(world).filter((order) => Number(order.grouponReqId) === bill!.id)
  if (earlierOrders.length && !bill!.pickupMultipleEnabled)
    refuse(`该团购申请已销售，单号 ${earlierOrders[0].billCode}`)
  const orderLines = [...earlierOrders.flatMap((order) => order.detailList), ...((detailList ?? []) as Fields[])]
  const sum = (field: string, lines: Fields[]) => lines.reduce((total, line) => money(total + Number(line[field])), 0)
  if (Number(bill!.restrictTypeId) === 1 && sum('payamount', orderLines) > Number(bill!.grouponAmount))
    refuse(`超过团购约定的金额 ${bill!.grouponAmount}`)
  if (Number(bill!.restrictTypeId) !== 2) return
  for (const { skuId } of orderLines) {
    const agreedQty = sum('qty', bill!.lines.filter((line) => line.skuId === Number(skuId)) as unknown as Fields[])
    if (
      sum(
        'qty',
        orderLines.filter((line) => Number(line.skuId) === Number(skuId)),
      ) > agreedQty
    )
      refuse(`${catalogue(world).sku(skuId).productName} 超过团购约定的数量 ${agreedQty}`)
  }
}
