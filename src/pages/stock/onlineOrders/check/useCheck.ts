import { reactive } from 'vue'
import { call, GET_SYSTEM_PARAM, showError, rowsFrom } from '@/api'
import { hasBatches } from '@/batches'
import { useBillTexts } from '@/bills/texts'
import { mayBeDone, refreshSet } from '@/changes'
import { patch } from '@/common'
import { tellFailure } from '@/components'
import { dialogs, events, toast, usePage, withLoading } from '@/platform'
import { deliver, everything, fetchNote, isSelfPickUp, isShipped, stageOf, type OmniNote } from '../omniNote'
import { batchesOf, spreadOf } from './batches'
import { checkedOf, differences, orderedOf, withCodes, type CheckedLine } from './counts'

export const nameOf = ({ productName, productSpec }: CheckedLine) =>
  [productName, productSpec].filter(Boolean).join(' ')

/** The goods of an online order, to be checked before they leave. `usePieces` counts them, `useBatches` knows their batches. */
export function useCheck() {
  const page = usePage()
  const t = useBillTexts()
  const id = page.query.number('id') || 0
  const state = reactive({
    note: undefined as OmniNote | undefined,
    /** The order was complete when it was opened: then no colleague has been faster. */
    wasReviewed: false,
    lines: [] as CheckedLine[],
    /** The chain has batches to choose from. */
    hasBatches: false,
    /**
     * Whether completing the check also hands over goods that the customer fetches, and so asks for the pickup code. If not,
     * the order's page asks for it.
     */
    asksForCode: false,
    failed: undefined as unknown,
    goodsCode: page.query.text('pickupCode'),
    isConfirming: false,
  })

  async function read(options?: { quiet: boolean }) {
    const { note, isReviewed } = await fetchNote(id, options)
    const query = { soid: note.soId, ...everything }
    const codes = rowsFrom<{ skuId: number; productUniqueCode: string }>(
      await call.post('omsPort', 'OmsDnOmniCheckManagement/QueryDnSimpUnique', query, options),
    )
    const lines = withCodes(note.dnOmniDtlBasicDto, codes)
    const parameters = await GET_SYSTEM_PARAM({ ouId: note.deliveryOuId }).catch(() => undefined)
    // If the setting can't be loaded, batches can still be chosen.
    const isInBatches = !parameters || hasBatches(parameters)
    if (isInBatches) await Promise.all(lines.map((line) => readBatches(note, line)))
    return { note, isReviewed, lines, isInBatches, asksForCode: parameters?.DS0001 === '1' }
  }
  /** Reads the batches that were chosen for a line, by colleagues too. Without an answer they can still be looked up. */
  async function readBatches({ soId }: OmniNote, line: CheckedLine) {
    if (line.lotMgt === false || !Number(line.checkQty)) return
    const found = await batchesOf(soId, line, { quiet: true }).catch(console.error)
    line.batches = spreadOf(found ?? [])
  }
  type Found = Awaited<ReturnType<typeof read>>

  async function loadData() {
    const noteData = await read()
    if (!state.note) state.wasReviewed = noteData.isReviewed
    const { note, lines, isInBatches, asksForCode } = noteData
    patch(state, { note, lines, hasBatches: isInBatches, asksForCode, failed: undefined })
    return noteData
  }
  async function begin() {
    try {
      await withLoading(t('loading', '加载中'), loadData)
    } catch (error) {
      if (state.note) return showError(error)
      state.failed = error
      tellFailure(error)
    }
  }

  /** Names what is missing or too much. */
  function tellDifferences() {
    state.isConfirming = false
    const differenceTexts = differences(state.lines).map(({ line, missing }) =>
      missing > 0
        ? t('linePiecesMissing', '{0} 少 {1} 件', nameOf(line), missing)
        : t('linePiecesTooMany', '{0} 多 {1} 件', nameOf(line), -missing),
    )
    return dialogs.alert({
      title: t('Tips', '提示'),
      content: [t('checkTips1', '复核数量少于订单数量，不能复核完成!'), ...differenceTexts].join('\n'),
    })
  }

  async function finish(hasGone: boolean) {
    state.isConfirming = false
    toast(
      hasGone || isSelfPickUp(state.note!)
        ? t('checkCompleted', '复核完成')
        : t('checkedNotSent', '复核完成，还没有发货'),
      { icon: 'success' },
    )
    // Parcels that wait for their customers have left the list of those to be packed, too.
    refreshSet()
    events.emit('checkSuccess', id, hasGone)
    await page.stack.back()
  }

  /** Leaves an order that has been packed, sent or cancelled by others, and says so. */
  async function leaveClosed({ note, isReviewed }: Found) {
    const stage = stageOf(note)
    if (stage === 'open' && (!isReviewed || state.wasReviewed)) return false
    state.isConfirming = false
    const hasGone = stage === 'shipped'
    await dialogs.alert(
      hasGone
        ? t('shippedMeanwhile', '这张发货单已由同事发货。')
        : stage === 'open'
          ? isSelfPickUp(note)
            ? t('checkedMeanwhile', '这张发货单已由同事复核完成。')
            : t('checkedMeanwhileNotSent', '这张发货单已由同事复核完成，还没有发货。')
          : t('closedMeanwhile', '这张发货单现在是“{0}”，请把商品放回货架。', note.transStatusName ?? ''),
    )
    refreshSet()
    events.emit('checkSuccess', id, hasGone)
    await page.stack.back()
    return true
  }

  return {
    t,
    page,
    state,
    loadData,
    begin,
    read,

    /** Shows the pieces that colleagues have counted, and the buyer's changes. */
    async showShared(noteData: Found) {
      if (await leaveClosed(noteData)) return
      patch(state, { note: noteData.note, lines: noteData.lines })
      if (state.isConfirming && differences(state.lines).length) await tellDifferences()
    },

    /** Asks for the final confirmation once all pieces are there. */
    async completeCheck() {
      // A colleague may have counted the rest.
      if (differences(state.lines).length) await begin()
      if (differences(state.lines).length) return tellDifferences()
      state.isConfirming = true
    },
    confirmText: () =>
      t(
        'checkTips2',
        '订单数量为{0}，复核数量为{1}，是否确认复核完成？',
        orderedOf(state.lines),
        checkedOf(state.lines),
      ),

    async checkOperation() {
      const note = state.note!
      const selfCode = isSelfPickUp(note) ? state.goodsCode.trim() : ''
      try {
        const answer = await withLoading(t('CompletingReview', '正在完成复核'), async () => {
          const { DS0001 } = await GET_SYSTEM_PARAM({ ouId: note.deliveryOuId })
          return deliver(note, { isHandSend: DS0001 === '1', selfCode })
        })
        await finish(answer.isShipped)
      } catch (error) {
        showError(error)
        // The buyer may have cancelled a piece meanwhile; and without an answer the review may be complete.
        const latestData = await withLoading(t('loading', '加载中'), loadData).catch(() => undefined)
        if (latestData && mayBeDone(error) && (latestData.isReviewed || isShipped(latestData.note)))
          return finish(isShipped(latestData.note))
        if (latestData && (await leaveClosed(latestData))) return
        if (latestData && differences(state.lines).length) return tellDifferences()
        // The pickup code may be the reason for the refusal.
        if (selfCode) state.asksForCode = true
      }
    },
  }
}
export type Check = ReturnType<typeof useCheck>
