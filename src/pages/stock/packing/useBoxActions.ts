import { call, GET_SYSTEM_PARAM, showError } from '@/api'
import { isSame, refreshSet, useAttempt } from '@/changes'
import { dialogs, toast, withLoading } from '@/platform'
import { automatic, completionOf, isSealed, packedOf, piecesIn, type Completion } from './packing'
import { findBox, path } from './requests'
import { sealBox } from './sealBox'
import type { Packing } from './usePacking'

interface Step {
  name: 'complete' | 'repack' | 'remove'
  boxCode: string
}

/** Seals, empties and deletes boxes, and completes the order. */
export function useBoxActions(packing: Packing) {
  const { t, page, state, loading, boxes } = packing
  const { reload } = packing.order
  const sealedBoxHandler = sealBox(packing)
  const ask = (content: string, confirmText: string) =>
    dialogs.confirm({ title: t('kindReminder', '温馨提示'), content, confirmText })

  const wasDone: Record<Step['name'], (boxCode: string) => Promise<boolean>> = {
    async complete() {
      await reload()
      return state.orderInfo!.pickUpStatus === 3
    },
    async repack(boxCode) {
      const box = await findBox(state.orderInfo!.id, boxCode)
      if (box) await boxes.open(box)
      return !isSealed(box)
    },
    remove: async (boxCode) => !(await findBox(state.orderInfo!.id, boxCode)),
  }
  const steps = useAttempt<Step, true>({
    name: () => `packing:${state.orderInfo?.id}`,
    find: async ({ name, boxCode }) => ((await wasDone[name](boxCode)) ? { result: true } : 'missing'),
    refusesTwins: true,
    t,
    texts: { doing: ['loading', '加载中'] },
  })

  /** Returns whether the step is done, now or by an earlier attempt without an answer. Otherwise the user has been told why not. */
  async function act(name: Step['name'], work: () => Promise<unknown>) {
    const step = { name, boxCode: state.boxInfo?.boxCode ?? '' }
    const earlier = await steps.settle()
    if (earlier === 'open') return false
    if (earlier !== 'missing' && isSame(earlier.note, step)) return true
    const runStep = async () => {
      await work()
      return true as const
    }
    return !!(await steps.send(() => step, runStep))
  }

  /**
   * Before the user is asked, checks whether colleagues have packed too many of the same goods. Without a network, the step
   * itself reports that.
   */
  async function hasRoomForAll() {
    await loading(reload).catch(() => {})
    const excess = state.boxData.filter((line) => !isSealed(state.boxInfo) && packedOf(line) > line.qty)
    if (!excess.length) return true
    const excessTexts = excess.map(
      (line) =>
        `${[line.productName, line.spec].filter(Boolean).join(' ')}：${t('packedTooMany', '多 {0} 件，请取出', packedOf(line) - line.qty)}`,
    )
    await dialogs.alert([t('packingWorkbenchPromp3', '拣货数量不能大于来源数量！'), ...excessTexts].join('\n'))
    return false
  }

  async function completeHandler() {
    // An empty box is sealed too, because an order with an open box may not count as packed.
    if (state.boxInfo && !isSealed(state.boxInfo) && !(await sealedBoxHandler())) return
    const { id, ouId } = state.orderInfo!
    if (!(await act('complete', () => call.post('inventoryPort', path('PackingComplete'), { id, ouId })))) return
    await dialogs.alert(t('TaskSubmittedSuccessfully', '提交任务成功'))
    refreshSet()
    await page.stack.back()
  }

  /**
   * The number that the clerk has to write on the box. Where the back end numbers boxes, the screen shows another one, or
   * none, by the time when the clerk writes.
   */
  const numberToWrite = () =>
    state.enterType === automatic && state.boxData.length && !isSealed(state.boxInfo)
      ? `\n${t('boxNo', '箱号')} ${state.boxInfo!.boxCode}`
      : ''
  const askToComplete = (content: string) => ask(content + numberToWrite(), t('packingComplete', '装箱完成'))
  const actionByCompletion: Record<Completion, () => Promise<unknown>> = {
    nothing: () => dialogs.alert(t('packingWorkbenchPrompt1', '还未装箱，不允许装箱完成！')),
    tooMany: () => dialogs.alert(t('packingWorkbenchPromp2', '已装箱数大于来源总数，不允许装箱完成！')),
    tooFew: () => dialogs.alert(t('packingWorkbenchConfirm5', '已装箱数小于来源总数，不允许装箱完成！')),
    askTooFew: async () =>
      (await askToComplete(t('packingWorkbenchConfirm7', '已装箱数小于来源总数，确认装箱完成？'))) && completeHandler(),
    ask: async () => (await askToComplete(t('packingWorkbenchConfirm4', '确认装箱完成？'))) && completeHandler(),
  }

  return {
    async handleSealedBox() {
      if (isSealed(state.boxInfo)) return boxes.moveOn()
      if (!state.boxData.length) return dialogs.alert(t('box_details_cannot_be_empty', '箱明细不能为空！'))
      if (!(await hasRoomForAll()) || !state.boxInfo) return
      const question = t('packingWorkbenchConfirm1', '确认当前箱封箱？') + numberToWrite()
      if (!(await ask(question, t('sealBox', '封箱'))) || !(await sealedBoxHandler())) return
      toast(t('SealedSuccessfully', '封箱成功'))
      await boxes.moveOn()
    },

    async handleRepacking() {
      const { orderInfo, boxInfo } = state
      if (
        !(await dialogs.destroy(
          t('packingWorkbenchConfirm2', '重新装箱将清除当前箱里的所有商品，确认重装？'),
          t('repack', '重新装箱'),
        ))
      )
        return
      if (isSealed(boxInfo)) {
        const body = { pickUpOrderId: orderInfo!.id, id: boxInfo!.id }
        const isEmptied = await act('repack', async () => {
          await call.post('inventoryPort', path('ReBox'), body)
          await wasDone.repack(boxInfo!.boxCode)
        })
        if (!isEmptied) return
      }
      state.boxData = []
      toast(t('RepackagingSuccessfully', '重新装箱成功'))
      await withLoading(t('loading', '加载中'), reload).catch(showError)
    },

    async handleDeleteBox() {
      const { orderInfo, boxInfo, boxData } = state
      if (isSealed(boxInfo)) return dialogs.alert(t('packingWorkbenchPrompt5', '当前箱已封箱，不能删除箱！'))
      if (
        !(await dialogs.destroy(
          t('packingWorkbenchConfirm3', '删除箱将删除箱号及箱里所有商品，确认删除？'),
          t('deleteBox', '删除箱'),
        ))
      )
        return
      const body = { pickUpOrderId: orderInfo!.id, id: boxInfo!.id }
      if (!(await act('remove', () => call.delete('inventoryPort', path('DeleteBox'), body)))) return
      toast(t('BoxDeletedSuccessfully', '删除箱成功'))
      orderInfo!.pickUpQty -= piecesIn(boxData)
      orderInfo!.boxQty -= 1
      await boxes.moveOn()
    },

    async handleComplete() {
      if (!(await hasRoomForAll()) || state.orderInfo!.pickUpStatus === 3) return
      try {
        const { KC0062 } = await loading(() => GET_SYSTEM_PARAM({ ouId: state.orderInfo!.ouId }))
        await actionByCompletion[completionOf(state.orderInfo!, KC0062)]()
      } catch (error) {
        showError(error)
      }
    },
  }
}
