import { dayOf, momentOf, startOf } from '../world/clock'
import { billCodeOf } from '../book/sales'
import type { Sale } from '../book/sale'
import { branches } from '../world/branches'
import { eachSale } from '../book/sums'
import { yuan } from '../book/ratios'
import { members } from '../memberSystem/people'
import { paged, refuse, type Request } from '../service'
import type { World } from '../world'
import type { Employee } from '../world/employees'
import { guideOf } from './guides'

/** How far back a guide's bills and commissions are kept. */
const keptDays = 365
const firstMoment = () => startOf(dayOf(Date.now()) - keptDays)

/** What the guide has sold at the tills of the guide's shops, the latest first. */
export function salesOfGuide(
  world: World,
  { id, shopIds }: Employee,
  from = firstMoment(),
  until = Date.now(),
): Sale[] {
  const sales: Sale[] = []
  const shops = branches(world).filter((shop) => shopIds.includes(shop.id))
  eachSale(
    world,
    {
      shops,
      from: Math.max(from, firstMoment()),
      until: Math.min(until, Date.now()),
      clerkId: id,
    },
    (sale) => sales.push(sale),
  )
  return sales.sort((one, other) => other.at - one.at)
}

const cardOf = ({ order }: Sale) => String(order?.mbCardCode ?? '')
const sum = (values: number[]) => values.reduce((all, value) => all + value, 0)
export const amountOf = ({ lines }: Sale) => sum(lines.map(({ amount }) => amount))
const idOf = (sale: Sale) => Number(billCodeOf(sale).replace(/\D/g, ''))
const statusOf = ({ lines }: Sale) => (lines.some(({ qty }) => qty < 0) ? 5 : 4)

const momentOr = (text: unknown, otherwise: number) => (text ? momentOf(text) : otherwise)
export function billList(request: Request) {
  const { input, world } = request
  const status = [0, 4, 5][Number(input.billStatus)] ?? 0
  const found = salesOfGuide(
    world,
    guideOf(request),
    momentOr(input.billStartTime, 0),
    momentOr(input.billEndTime, Date.now()) + 999,
  ).filter((sale) => (!input.card_no || cardOf(sale) === input.card_no) && (!status || statusOf(sale) === status))
  const { totalCount, items } = paged(found, input)
  return {
    totalCount,
    items: items.map((sale) => {
      const member = members(world).find(({ cardCode }) => cardCode === cardOf(sale))
      return {
        billNo: billCodeOf(sale),
        billStatus: statusOf(sale),
        expendId: idOf(sale),
        memberName: member?.memberName ?? '',
        mobile: member?.mobile ?? '',
        cardCode: cardOf(sale),
        goodsQty: sum(sale.lines.map(({ qty }) => qty)),
        actualPaymount: yuan(amountOf(sale)),
        isNeedSensitivity: false,
        orderDetail: sale.lines.map(({ sku, qty }) => ({
          skuName: sku.productName,
          retailPrice: sku.retailPrice,
          skcCode: sku.productCode,
          specNames: sku.specName,
          qty,
        })),
      }
    }),
  }
}

export function billDetail(request: Request) {
  const { input, world } = request
  const sale =
    salesOfGuide(world, guideOf(request)).find(
      (one) => idOf(one) === Number(input.expendId) && billCodeOf(one) === input.billNo,
    ) ?? refuse('订单不存在')
  const { lines, at, shop } = sale
  return {
    billTime: new Date(at).toISOString(),
    qty: sum(lines.map(({ qty }) => qty)),
    paymount: yuan(sum(lines.map(({ sku, qty }) => Math.round(sku.retailPrice * 100) * qty))),
    actualPaymount: yuan(amountOf(sale)),
    expendShopName: shop.shopName,
    isNeedSensitivity: false,
    expendDtls: lines.map(({ sku, qty, amount }) => ({
      skuName: sku.productName,
      specNames: sku.specName,
      retailPrice: sku.retailPrice,
      settmentPrice: yuan(amount / qty),
      discount: sku.retailPrice ? Math.round(amount / qty / sku.retailPrice) / 100 : 1,
      qty,
    })),
  }
}
