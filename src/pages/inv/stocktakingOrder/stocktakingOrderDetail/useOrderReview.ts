import { call, showError } from '@/api'
import { refreshSet, useReview, type ReviewEvent } from '@/bills'
import { deleteInformation, forgetSubmission, selectInformation } from '@/localdb'
import { dialogs, usePage, withLoading } from '@/platform'
import type { Order } from '../order'
import { orderPath } from './orderKind'
import { isUnchanged } from './reread'

const asked: Partial<Record<ReviewEvent, [key: string, label: string]>> = { send: ['Send', '送审'], audit: ['Audit', '审核'] }

/** Send, audit and their ways back, and the end of an order. */
export function useOrderReview(order: Order) {
  const { t } = order
  const { stack } = usePage()

  /** What is sent or audited must be what was counted here. */
  async function isSubmitted(event: ReviewEvent) {
    const button = asked[event]
    if (!button) return true
    const { billCode } = order.header
    if ((await selectInformation('stocktakingSubmitRecord', { billCode })).length) return true
    await dialogs.alert(t('stocktakingOrderTips10', '数据尚未提交，不能{0}!', t(...button)))
    return false
  }

  const review = useReview(order, {
    urls: {
      send: orderPath('Send'), antiSend: orderPath('AntiSend'), audit: orderPath('Audit'), antiAudit: orderPath('AntiAudit'),
      retrieval: orderPath('Retrieval'),
    },
    hasAuditDialog: false,
    async before(event) {
      try {
        if (!(await isSubmitted(event))) return false
      } catch (error) {
        order.dtlLoadErrorHandler(error, 'isSubmitted')
        return false
      }
      // Who can't look first may still act: the back end decides.
      return isUnchanged(order, { withZones: true }).catch((error) => (showError(error), true))
    },
  })

  async function handleDel() {
    if (!order.can('Delete')) return
    if (!(await dialogs.confirm({ title: t('CodeRuleList15', '温馨提示'), content: t('sureDelete', '确定要删除吗？') }))) return
    const { billCode, ouId } = order.header
    try {
      const isDeleted = await withLoading(t('PendingDeletion', '删除中'), async () => {
        if (!(await isUnchanged(order))) return false
        await call.post('inventoryPort', orderPath('Delete'), { isBatch: false, entityOuDtos: [{ ouId, id: order.id }] })
        return true
      })
      if (!isDeleted) return
      Object.assign(order, { isModify: false, isDtlModify: false })
      const tables = ['stocktakingDetail', 'stocktakingSubmitRecord', 'stocktakingZoneRecord'] as const
      // The order is gone whether or not its rows can be cleared away.
      await Promise.all([...tables.map((table) => deleteInformation(table, { billCode })), forgetSubmission(billCode, { entirely: true })]).catch(console.error)
      refreshSet()
      await stack.back()
    } catch (error) {
      showError(error)
      // It may be gone all the same.
      refreshSet()
    }
  }

  return { review, handleDel }
}
