import { call, rowsFrom, type Translate } from '@/api'
import { add } from '@/common/posArithmetic'
import { sale } from '../sale/state'
import { employeesOf } from '../counter/employees'
import {
  organisationNumber,
  ParameterHandle,
  ReturnMultipleParameterSelection,
  ReturnParameterValue,
} from '../counter/parameters'
import { cart, order, salesman, salesWith, saleTypes, till, type CartLine } from '../sale/sale'
import { splitCommodityBySku } from '../cart/totals'
import { componentsOf } from '../orders/salesOrder'

/** Sold by this order. What a customer keeps of an earlier order stands in the cart, too. */
const isSold = (line: CartLine) => line.qty > 0 && !line.sourceBillNo
const codesOf = (lines: CartLine[]) =>
  lines.flatMap((line) => line.sdPosOrderUniqueDto.map(({ productUniqueCode }) => productUniqueCode))
const checksCodes = () => organisationNumber('Sys0082') !== 1

/** Goods taken in exchange cost at least as much as the returned ones. */
export const negativeExchangeFault = (t: Translate) =>
  sale.currentSalesType === saleTypes.goodsBack &&
  ParameterHandle('SD0214') &&
  cart().some(isSold) &&
  Number(order().payamount) < 0
    ? t('SettlementAmountNotNegative', '结算金额为负数不能结算,请处理！')
    : undefined

/** Goods that can only be exchanged for another size aren't refunded. */
export const newSizeFault = (t: Translate) =>
  sale.currentSalesType === saleTypes.newSize && !cart().some(isSold)
    ? t('chooseNewSize', '同款换码：请先录入要换的尺码。要退款，看订单上的“只换同款尺码”')
    : undefined

/** Each sale needs a bag, but may not have more bags than goods. */
export function shoppingBagFault(t: Translate) {
  const type = sale.currentSalesType
  if (!ParameterHandle('SD0091') || ![saleTypes.normal, saleTypes.goodsBack].includes(type)) return undefined
  const bags = ReturnMultipleParameterSelection('SD0090').filter(Boolean)
  if (!bags.length) return t('ParameterSD0090NotSetShoppingBag', '参数SD0090没有设置可用购物袋')
  const count = (wanted: boolean) =>
    splitCommodityBySku(cart()).reduce(
      (sum, line) => (isSold(line) && bags.includes(line.barCode) === wanted ? add(sum, line.qty) : sum),
      0,
    )
  const [bagQty, otherQty] = [count(true), count(false)]
  if (type === saleTypes.normal && !bagQty)
    return t('POSShoppingBagTip1', 'POS销售启用购物袋判断，需录入购物袋才能结算')
  return bagQty > otherQty
    ? t('POSShoppingBagTip2', '购物袋数量{0}大于非购物袋数量{1}，不可结算，请检查', bagQty, otherQty)
    : undefined
}

/** Salespeople named in the cart must work in this shop. */
export async function salespersonFault(t: Translate) {
  if (salesWith.termsOfSoldOrder.includes(sale.currentSalesType)) return undefined
  const namesById = new Map(
    cart().flatMap(({ employeeId, employeeName }) => (employeeId ? [[employeeId, employeeName]] : [])) as [
      number,
      string,
    ][],
  )
  const seller = salesman()
  if (seller) namesById.set(seller.id, seller.employeeName)
  if (!namesById.size) return undefined
  const employeesHere = await employeesOf(8, till())
  const stranger = [...namesById].find(([id]) => !employeesHere.some((employee) => employee.id === id))
  return stranger && t('NoSalespersonPresentCurrentStore', "当前店铺不存在营业员'{0}'", stranger[1])
}

/** Pieces with a code of their own must be in this warehouse. */
export async function serialStockFault(t: Translate) {
  const codes = codesOf(cart().filter((line) => line.uniqueMgt && isSold(line)))
  if (!checksCodes() || !codes.length) return undefined
  const { ouId, stockId } = till()
  const piecesInStock = rowsFrom<{ productUniqueCode: string }>(
    await call.post('basicPort', 'UniqueCodeManager/GetAll', {
      productUniqueCodes: codes,
      ouIds: [ouId],
      stockIds: [stockId],
      inventoryStatus: 2,
      SkipCount: 0,
      MaxResultCount: 100_000,
    }),
  )
  const codesInStock = new Set(piecesInStock.map(({ productUniqueCode }) => productUniqueCode.toLowerCase()))
  const missingCodes = codes.filter((code) => !codesInStock.has(code.toLowerCase()))
  return missingCodes.length
    ? t('UniqueCodeNoWarehouse', '唯一码：{0}不在仓库中，请确认！', missingCodes.join(','))
    : undefined
}

/** Pieces with their own codes can't be sold twice, and returned ones must have been sold here. */
export async function serialUseFault(t: Translate) {
  const isOff = ReturnParameterValue('SD0075') !== ''
  const refundProductUniqueCode = codesOf(cart().filter((line) => line.qty < 0))
  const saleProductUniqueCode = isOff ? [] : codesOf(cart().filter(isSold))
  if (!checksCodes() || (!saleProductUniqueCode.length && !refundProductUniqueCode.length)) return undefined
  const answer = await call.post<{ saleProductUniqueCode?: string[]; refundProductUniqueCode?: string[] } | null>(
    'retailPort',
    'SdPosOrder/CheckUniqueMgt',
    { saleProductUniqueCode, refundProductUniqueCode },
  )
  if (answer?.saleProductUniqueCode?.length)
    return t('uniqueCodeUsed', '唯一码：{0}已使用过', answer.saleProductUniqueCode.join(','))
  return answer?.refundProductUniqueCode?.length
    ? t('UniqueCodeCannotReturned', '唯一码：{0}不可退货', answer.refundProductUniqueCode.join(','))
    : undefined
}

/** Requests the components of the goods: without them there is no order, and money would be taken for nothing. */
export const componentsFault = async () => void (await componentsOf(splitCommodityBySku(cart())))
