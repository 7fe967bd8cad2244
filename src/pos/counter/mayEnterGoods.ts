import { grants } from '@/api'
import { state } from '@/store'
import { isLocked } from '../sale/checkout'
import { sale } from '../sale/state'
import { ParameterHandle } from './parameters'
import { salesman, salesWith, saleTypes } from '../sale/sale'

/** Whether the user has this right at the till. */
export const maySell = (name = 'NormalSales') => grants('MPOS', state.POSButtonPermission, name)

/** Why no goods can be added to this sale, by scan or otherwise, or nothing if they can. */
export function mayEnterGoods(t: (key: string, text: string) => string): string | undefined {
  if (isLocked()) return t('orderStillOpen', '上一单的结果还没有确认，请先完成收款')
  const type = sale.currentSalesType
  if (ParameterHandle('SD0206') && salesWith.returnedGoods.includes(type))
    return t('noGoodsInReturn', '退货单不可添加商品')
  if (!salesman()) return t('PleaseChooseSalesperson', '请先选择营业员')
  if (type === saleTypes.closed) return t('noGoodsInSaleType', '当前销售类型不可添加商品')
  if (type === saleTypes.forCoupon && !sale.fanOrMembersExchangeCoupon)
    return t('PleaseEnterExchangeVoucherFirst', '请先录入兑换券')
  if (type === saleTypes.normal && !maySell())
    return t('notNormalsaleSpermissionNotAddProducts', '当前用户无正常销售权限，不可添加商品！')
  return undefined
}
