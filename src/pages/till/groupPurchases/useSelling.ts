import { serverTime } from '@/common'
import { showError } from '@/api'
import type { Bill } from '@/bills/bill'
import { dialogs, toast, withLoading } from '@/platform'
import { backTo, maySell as hasRight, tillIsOpen } from '@/pos/counter'
import { sellToGroup } from '@/pos/goods'
import { cart, mustBeFinished } from '@/pos/sale'
import { namesGoods, type Application } from './application'
import type { GroupLine } from './terms'

/** An application in effect is sold at the till. */
export function useSelling(bill: Bill<Application>, isAtTill: boolean) {
  const { t } = bill
  const isEffective = () => bill.isThere && bill.status === 4
  const maySell = () => isAtTill && tillIsOpen.value && isEffective() && hasRight('groupPurchase')

  /** Goods that are fetched in several parts are sold only between the agreed days. */
  function isOutside({ pickupMultipleEnabled, pickupDateStart, pickupDateEnd }: Application) {
    const now = serverTime().getTime()
    return pickupMultipleEnabled && (now < Date.parse(pickupDateStart) || now > Date.parse(pickupDateEnd))
  }

  async function sell() {
    const { header } = bill
    if (!maySell()) return
    if (mustBeFinished()) return toast(t('orderStillOpen', '上一单的结果还没有确认，请先完成收款'))
    if (isOutside(header)) return toast(t('outsidePickup', '不在约定的提货时间内'))
    if (
      cart().length &&
      !(await dialogs.destroy(
        t('salesTypeClears', '切换销售类型将清空商品和已选优惠，确定切换？'),
        t('sellToGroup', '开始销售'),
      ))
    )
      return
    const { id, billCode = '', customer, restrictTypeId, grouponDiscount, sdGrouponReqBrand } = header
    const terms = {
      id,
      billCode,
      customer,
      restrictTypeId,
      grouponDiscount: Number(grouponDiscount),
      brandIds: sdGrouponReqBrand.map(({ brandId }) => Number(brandId)),
    }
    const goods = namesGoods(header)
      ? bill.lines
          .filter(({ qty }) => Number(qty))
          .map(({ skuId, skuCode, barcode, productName, productProperty, qty, discount, payamount }: GroupLine) => ({
            skuId,
            skuCode,
            barcode,
            productName,
            productProperty,
            qty: Number(qty),
            discount: Number(discount),
            payamount: Number(payamount),
          }))
      : []
    try {
      const refusals = await withLoading(t('LoadingText', '加载中'), () => sellToGroup(terms, goods, t))
      if (refusals.length)
        await dialogs.alert({ title: t('notInSale', '以下商品没有加入'), content: refusals.join('\n') })
      if (refusals.length < goods.length || !goods.length) await backTo()
    } catch (error) {
      showError(error)
    }
  }

  return { maySell, sell }
}
