import { call, showError } from '@/api'
import { useReview, type ReviewEvent } from '@/bills/review'
import { refreshSet } from '@/changes'
import { patch } from '@/common'
import { dialogs, usePage, withLoading } from '@/platform'
import {
  forgetCounts,
  confirmLosses,
  isUnchanged,
  orderPath,
  describePiecesToClear,
  placesNotSent,
  type CountedPlace,
  type Order,
} from '@/stocktaking'

const stepTexts: Partial<Record<ReviewEvent, [key: string, label: string]>> = {
  send: ['Send', '送审'],
  audit: ['Audit', '审核'],
}

/** Sends and audits an order, takes these steps back, and deletes it. */
export function useOrderReview(order: Order) {
  const { t } = order
  const { stack } = usePage()

  const review = useReview(order, {
    asksToUndo: true,
    urls: {
      send: orderPath('Send'),
      antiSend: orderPath('AntiSend'),
      audit: orderPath('Audit'),
      antiAudit: orderPath('AntiAudit'),
      retrieval: orderPath('Retrieval'),
    },
    hasAuditDialog: false,
    async before(event) {
      const action = stepTexts[event] && t(...stepTexts[event])
      let unsent: CountedPlace[] | undefined = []
      try {
        if (action) unsent = await placesNotSent(order, action)
      } catch (error) {
        order.dtlLoadErrorHandler(error, 'isSubmitted')
        return false
      }
      if (!unsent) return false
      try {
        if (!(await isUnchanged(order, { withZones: true }))) return false
      } catch (error) {
        // If the order can't be loaded, the user may still go on: the back end decides.
        showError(error)
      }
      try {
        return !action || (await confirmLosses(order, unsent, action))
      } catch (error) {
        showError(error)
        return false
      }
    },
  })

  async function handleDel() {
    if (!order.can('Delete')) return
    const { billCode, ouId } = order.header
    const step = t('Delete', '删除')
    try {
      const content = [...(await describePiecesToClear(order)).texts, t('sureDelete', '确定要删除吗？')].join('\n')
      if (!(await dialogs.destroy(content, step)) || !(await order.accepts(step))) return
      const isDeleted = await withLoading(t('PendingDeletion', '删除中'), async () => {
        if (!(await isUnchanged(order))) return false
        await call.post('inventoryPort', orderPath('Delete'), {
          isBatch: false,
          entityOuDtos: [{ ouId, id: order.id }],
        })
        return true
      })
      if (!isDeleted) return
      patch(order, { isModify: false, isDtlModify: false })
      // The order is gone whether or not its rows can be cleared away.
      await forgetCounts(billCode).catch(console.error)
      refreshSet()
      await stack.back()
    } catch (error) {
      showError(error)
      // The order may be gone all the same.
      refreshSet()
    }
  }

  return { review, handleDel }
}
