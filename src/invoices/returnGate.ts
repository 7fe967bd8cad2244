import type { Translate } from '@/api'
import { dialogs, toast } from '@/platform'
import type { SoldOrder } from '@/pos/returns'
import { GetPosPaoShuiBaoStatus } from './assumed'
import { GetbillOrderInfo, InvoiceShopData, withdrawInvoice } from './calls'

/** The meaning of an invoice's state for the return of its order. */
type State = 'free' | 'issued' | 'stop'

/** The states of each platform. A request without an invoice is cancelled where that is possible. */
const platforms: Record<number, (billCode: string, t: Translate) => Promise<State>> = {
  async 10(billCode, t) {
    const status = Number((await GetbillOrderInfo(billCode))?.billingStatus)
    if (status === 4) return 'issued'
    if (status !== 3) return 'free'
    toast(
      t('POSCashRegisterDetailinovicetips', '当前单据正在开票中，不允许退换，如需退换请先联系财务开票成功或作废发票'),
    )
    return 'stop'
  },
  async 5(billCode, t) {
    const { status, reqId } = (await GetPosPaoShuiBaoStatus(billCode)) ?? { status: 0, reqId: 0 }
    if (status === 4) return 'issued'
    if (status === 3) {
      if (
        !(await dialogs.confirm({
          content: t('POSCashRegisterDetailinovicetipsnew', '当前单据正在开票中，是否撤销开票进行退货？'),
          confirmText: t('revokeInvoice', '撤销开票'),
        }))
      )
        return 'stop'
      await withdrawInvoice('PiaoShuiBaoCancelInvoice', reqId)
      toast(t('SystemTips7', '撤销成功'))
    }
    if ([1, 2, 5].includes(status)) {
      await withdrawInvoice('CancelReqInvoice', reqId)
      toast(t('invoiceWithdrawn', '这张订单的开票申请已撤回，需要发票请重新申请'), { duration: 5000 })
    }
    return 'free'
  },
}

/**
 * Whether goods of an order can be returned, depending on its invoice. Returns the order, which must be returned completely when its
 * invoice was issued; undefined when it can't be returned. Throws when the invoice can't be checked: then nothing is returned yet.
 */
export async function handlereturnFunction(
  order: SoldOrder,
  isSameParagraph: boolean,
  t: Translate,
): Promise<SoldOrder | undefined> {
  if (order.isManual) return order
  const look = platforms[(await InvoiceShopData())?.objectPlatform ?? 0]
  const state = look ? await look(order.billCode, t) : 'free'
  if (state === 'stop') return undefined
  // Exchanging goods for another size doesn't change the invoice.
  if (state === 'free' || isSameParagraph) return order
  const agreed = await dialogs.confirm({
    content: t('POSCashRegisterDetailinovicetips1', '当前订单已开发票需整单退换，继续退换？'),
    confirmText: t('goOnReturning', '整单退换'),
  })
  return agreed ? { ...order, isOvercharge: true } : undefined
}
