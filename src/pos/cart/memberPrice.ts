import { call } from '@/api'
import { multiply } from '@/common/posArithmetic'
import type { Member } from '@/members'
import { state } from '@/store'
import { salesWith } from '../sale/sale'
import { sale } from '../sale/state'
import { momentText } from '../counter/moment'
import { ParameterHandle } from '../counter/parameters'
import { till, type CartLine } from '../sale/sale'
import { commodityCalculation, hasGivenPrice, isPriceSettled } from './price'

interface Priced {
  skuId: number
  productId: number
  retailPrice: number
}
interface Row {
  skuId: number
  areaVipPrice?: number
  isVipProjectPrice?: boolean
}

/** What a member pays for goods, by SKU. */
export interface MemberPrices {
  cardCode: string
  rows: Map<number, Row>
}

/** 1 and 2: the back end knows the members' prices. 0: their grade takes a part off. */
const rule = () => state.organizationParameter?.SD0041 as string | undefined
const hasPrices = () => [1, 2].includes(Number(rule()))

/** Asks for the members' prices of goods, all in one request. */
export async function AreaVipPrice(member: Member, goods: Priced[]): Promise<MemberPrices> {
  const rows = new Map<number, Row>()
  const { cardCode, gradeCode, gradeName, discount } = member
  if (!hasPrices() || salesWith.noMemberPrices.includes(sale.currentSalesType) || !goods.length)
    return { cardCode, rows }
  const { ouId, shopId } = till()
  const productInfoDtos = [
    ...new Map(goods.map(({ skuId, productId, retailPrice }) => [skuId, { skuId, productId, retailPrice }])).values(),
  ]
  const priceRows = await call.post<Row[] | null>('mcOuPrice', 'AreaVipPriceProject/RedisAreaVipPrice', {
    ouId,
    shopId,
    gradeCode,
    saleDate: momentText('end'),
    gradeIdGradeName: gradeName,
    isGetOpareaVip: ParameterHandle('SD0042'),
    MemberDiscount: discount || 1,
    vipRule: rule(),
    productInfoDtos,
  })
  for (const { skuId } of productInfoDtos) rows.set(skuId, { skuId })
  for (const row of priceRows ?? []) rows.set(row.skuId, row)
  return { cardCode, rows }
}

/** The goods' own discount, times the member's if `SD0041` is 0. A promotion that applies sets its own. */
export function ownDiscount({ backupsDiscount }: Pick<CartLine, 'backupsDiscount'>, member = sale.memberDetail) {
  const part = member && rule() !== undefined && Number(rule()) === 0 ? member.discount || 1 : 1
  return multiply(Number(backupsDiscount) || 1, part)
}

/** A line at the price that this customer pays, unless a promotion, a typed price or a sold order has set another. */
export const atOwnPrice = (line: CartLine) => commodityCalculation([{ ...line, discount: ownDiscount(line) }])[0]

/** A line at this member's price, or at the usual one without a member. Sold, agreed, typed and held prices stay. */
export function withMemberPrice(line: CartLine, member: Member | null, prices?: MemberPrices): CartLine {
  if (line.sourceBillNo || line.packageId || salesWith.noMemberPrices.includes(sale.currentSalesType)) return line
  const { areaVipPrice, isVipProjectPrice = false } = prices?.rows.get(line.skuId) ?? {}
  return {
    ...line,
    memberPrice: areaVipPrice || line.retailPrice,
    isVipProjectPrice,
    discount: isPriceSettled(line) || hasGivenPrice(line) ? line.discount : ownDiscount(line, member),
  }
}
