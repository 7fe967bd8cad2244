/*
 * Guards the steps that send or audit a stocktaking order or take those back, and deletes an
 * order. Before a step is made, what this device has counted is compared with what the back end
 * holds. Sending and auditing pass three stages in turn: local counts must match their last
 * submission, the order must be unchanged, and the user must accept the losses that are named. The
 * other events pass only the second. Deletion runs beside this with its own question, and shares
 * only the order.
 */
import { call, showError } from '@/api'
import { useReview, type ReviewEvent } from '@/bills'
import { refreshSet } from '@/changes'
import { countedPlaces, forgetCounts, lastSubmission, ownPieces, type CountedPlace } from '@/localdb'
import { dialogs, usePage, withLoading } from '@/platform'
import { deviceId } from '@/scan'
import type { Order } from '../order'
import { orderPath } from './orderKind'
import { isUnchanged } from './reread'
import { notCounted, submittedLines, submittedPage, vanishedPieces, type SubmittedLine } from './submittedLines'

/**
 * Only the events named here are checked for lost counts. The label also fills `{0}` in the
 * messages, so it has to read as a verb there.
 */
const asked: Partial<Record<ReviewEvent, [key: string, label: string]>> = {
  send: ['Send', '送审'],
  audit: ['Audit', '审核'],
}

/** Send, audit and their ways back, and the end of an order. */
export function useOrderReview(order: Order) {
  const { t } = order
  const { stack } = usePage()

  /** What was submitted from here must not have changed since. What never was is the user's to decide about. */
  async function placesNotSent(action: string) {
    const { billCode } = order.header
    const [places, last] = await Promise.all([countedPlaces(billCode), lastSubmission(billCode)])
    // An open last submission blocks just as a sent place that was changed does. Otherwise the
    // places never sent that hold pieces go on: with A sent and unchanged, B unsent with 3 and C
    // unsent with 0, the result is B alone.
    if (!last?.isOpen && !places.some((place) => place.isSent && place.isChanged))
      return places.filter((place) => !place.isSent && place.newQty)
    await dialogs.alert(t('stocktakingOrderTips10', '数据尚未提交，不能{0}!', action))
    // Not the same as an empty list: `before` stops on undefined, while an empty list means that
    // nothing is unsent.
    return undefined
  }

  /** Pieces that others have submitted: the lines of this device don't show them. */
  async function othersPieces(there: SubmittedLine[], own: Map<number, number>) {
    const sum = (values: Iterable<unknown>) => [...values].reduce((total: number, qty) => total + Number(qty), 0)
    const device = await deviceId()
    // Outside zones a line doesn't tell who counted it, so this device's pieces are subtracted: 12
    // submitted and 5 own leave 7 of others.
    const outside = sum(there.filter((line) => !line.locationCode).map(({ firstQty }) => firstQty)) - sum(own.values())
    // A submitted zone code ends in the id of its device, so a zone of the same name from another
    // device still counts as someone else's.
    const zones = there.filter(({ locationCode }) => locationCode && !locationCode.endsWith(`-${device}`))
    // If own pieces exceed the submitted ones, say 5 against 3, the -2 must not reduce what others
    // have in zones.
    return Math.max(outside, 0) + sum(zones.map(({ firstQty }) => firstQty))
  }

  /** Names what would be lost with the order, such as stock that nobody has counted, and what its user can't see here. */
  async function isAllCounted(unsent: CountedPlace[], action: string) {
    const [there, own] = await withLoading(t('loading', '加载中'), () =>
      Promise.all([submittedLines({ ...order.header, id: order.id }), ownPieces(order.header.billCode)]),
    )
    const [missing, vanished] = [notCounted(there), vanishedPieces(there, own)]
    // With `isElsewhere` the page is set to show the submitted lines instead of the local ones, so
    // no pieces of others are hidden from its user.
    const others = order.isElsewhere ? 0 : await othersPieces(there, own)
    // Counts outside zones have an empty code and no name to list.
    const zones = unsent.map(({ locationCode }) => locationCode).filter(Boolean)
    const losses = [
      unsent.length > 0 &&
        t(
          'countsNotSubmitted',
          '本机有 {0} 件盘点数据没有提交。',
          unsent.reduce((sum, place) => sum + place.newQty, 0),
        ) + (zones.length ? t('zonesNotSubmitted', '所在分区: {0}', zones.join('、')) : ''),
      vanished.pieces > 0 &&
        t(
          'countsVanished',
          '本机提交过的 {0} 款 {1} 件已不在单据里，可能有人重新加载了商品，或覆盖了它们。',
          vanished.skus,
          vanished.pieces,
        ),
      others > 0 && t('countsOfOthers', '同事在其他设备上提交了 {0} 件，本机的明细里没有，会一起{1}。', others, action),
      missing.lines > 0 &&
        t(
          'stockNotCounted',
          '有库存的商品中，{0} 款 {1} 件还没有盘点数据，可能还在同事的设备上。单据生效后它们的库存会变为 0。',
          missing.lines,
          missing.pieces,
        ),
    ].filter(Boolean)
    // Each entry that doesn't apply is false and was filtered out, so an order without losses goes
    // on with no question.
    if (!losses.length) return true
    return dialogs.confirm({
      title: t('Tips', '提示'),
      content: losses.join('\n'),
      confirmText: t('allTheSame', '仍然{0}', action),
      cancelText: t('goBackToCount', '返回盘点'),
    })
  }

  const review = useReview(order, {
    urls: {
      send: orderPath('Send'),
      antiSend: orderPath('AntiSend'),
      audit: orderPath('Audit'),
      antiAudit: orderPath('AntiAudit'),
      retrieval: orderPath('Retrieval'),
    },
    hasAuditDialog: false,
    async before(event) {
      const action = asked[event] && t(...asked[event])
      // Starts as an empty list so that events without an action pass the test for undefined
      // below.
      let unsent: CountedPlace[] | undefined = []
      try {
        if (action) unsent = await placesNotSent(action)
      } catch (error) {
        // Without the local counts nobody can tell what is unsent, so the step is refused and the
        // failure reported like that of loading lines.
        order.dtlLoadErrorHandler(error, 'isSubmitted')
        return false
      }
      // Who can't look first may still act: the back end decides.
      if (!unsent || !(await isUnchanged(order, { withZones: true }).catch((error) => (showError(error), true))))
        return false
      // Here an error refuses the step, unlike in the check before it: losses that could not be
      // worked out can't be put to the user.
      return !action || isAllCounted(unsent, action).catch((error) => (showError(error), false))
    },
  })

  async function handleDel() {
    if (!order.can('Delete')) return
    const { billCode, ouId, zoning } = order.header
    const deed = t('Delete', '删除')
    try {
      // An order with zones keeps its submitted pieces in two lists, so both are asked. One row
      // each is enough, as only the totals are used: 12 outside and 8 in zones warn of 20.
      const sums = await withLoading(t('loading', '加载中'), () =>
        Promise.all((zoning ? [false, true] : [false]).map((inZones) => submittedPage(order.id, inZones, 0, 1))),
      )
      const submitted = sums.reduce((sum, { totalQty }) => sum + totalQty, 0)
      const content = [
        ...(submitted ? [t('submittedWillGo', '各设备已提交的 {0} 件盘点数据会被清除，包括同事的。', submitted)] : []),
        t('sureDelete', '确定要删除吗？'),
      ].join('\n')
      if (!(await dialogs.destroy(content, deed)) || !(await order.accepts(deed))) return
      const isDeleted = await withLoading(t('PendingDeletion', '删除中'), async () => {
        // Asked after the dialogs, because the order may have changed while they were open.
        if (!(await isUnchanged(order))) return false
        await call.post('inventoryPort', orderPath('Delete'), {
          isBatch: false,
          entityOuDtos: [{ ouId, id: order.id }],
        })
        return true
      })
      if (!isDeleted) return
      // Nothing is left to save, so the flags are cleared before the page is left.
      Object.assign(order, { isModify: false, isDtlModify: false })
      // The order is gone whether or not its rows can be cleared away.
      await forgetCounts(billCode).catch(console.error)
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
