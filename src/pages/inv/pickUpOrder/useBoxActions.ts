import { call, GET_SYSTEM_PARAM, isUnanswered, showError } from '@/api'
import { refreshSet } from '@/bills'
import { dialogs, toast, withLoading } from '@/platform'
import { completionOf, isSealed, packedOf, piecesIn, type Box, type BoxLine, type Completion } from './packing'
import { path, type Packing } from './usePacking'

/** Sealing, emptying and deleting boxes, and the end of an order. */
export function useBoxActions({
  t,
  page,
  state,
  loading,
  getExsitBoxInfo,
  holdsOurs,
  tellSealed,
  openBox,
  reload,
  moveOn,
}: Packing) {
  const ask = (content: string, confirmText: string) =>
    dialogs.confirm({ title: t('kindReminder', '温馨提示'), content, confirmText })

  /** Does it, or says why not. Without an answer `wasDone` looks. */
  async function attempt(work: () => Promise<unknown>, wasDone: () => Promise<boolean>) {
    try {
      await loading(work)
      return true
    } catch (error) {
      showError(error)
      return isUnanswered(error) && (await loading(wasDone).catch(() => false))
    }
  }

  async function sealedBoxHandler() {
    const { orderInfo, boxInfo, boxData } = state
    const boxDtlDtos = boxData.map(({ skuId, qty, pickUpQty, productUniqueCodes }) => ({
      pickUpOrderId: orderInfo!.id,
      boxId: boxInfo!.id,
      skuId,
      qty,
      pickUpQty,
      ...(productUniqueCodes && { productUniqueCodes }),
    }))
    const isAnswered = await attempt(
      () =>
        call.post('inventoryPort', path('CreatePickUpBoxDtl'), {
          pickUpOrderId: orderInfo!.id,
          id: boxInfo!.id,
          boxDtlDtos,
        }),
      async () => false,
    )
    const fate = isAnswered ? 'ours' : await loading(() => fateOf(boxInfo!, boxData)).catch(() => 'open')
    if (fate === 'ours') {
      state.boxInfo = { ...boxInfo!, sealedBoxStatus: 2 }
      return true
    }
    // A colleague may have packed the same goods: the lines then show what is too many.
    if (fate === 'theirs') Object.assign(state, { boxInfo: undefined, boxData: [] })
    await loading(reload).catch(() => {})
    if (fate === 'theirs') {
      await tellSealed(boxInfo!, boxData)
      await moveOn()
    }
    return false
  }

  /** Whose pieces a box was sealed with. What was refused may have been done before, or on another device. */
  async function fateOf({ boxCode }: Box, packed: BoxLine[]) {
    const box = await getExsitBoxInfo(boxCode)
    if (!box || !isSealed(box)) return 'open'
    return (await holdsOurs(box, packed)) ? 'ours' : 'theirs'
  }

  /** Before anything is asked: what colleagues have packed of the same goods. Without a network the deed itself says so. */
  async function hasRoomForAll() {
    await loading(reload).catch(() => {})
    const excess = state.boxData.filter((line) => !isSealed(state.boxInfo) && packedOf(line) > line.qty)
    if (!excess.length) return true
    const named = excess.map(
      (line) =>
        `${[line.productName, line.spec].filter(Boolean).join(' ')}：${t('packedTooMany', '多 {0} 件，请取出', packedOf(line) - line.qty)}`,
    )
    await dialogs.alert([t('packingWorkbenchPromp3', '拣货数量不能大于来源数量！'), ...named].join('\n'))
    return false
  }

  async function completeHandler() {
    if (state.boxInfo && !isSealed(state.boxInfo) && !(await sealedBoxHandler())) return
    const { id, ouId } = state.orderInfo!
    const isDone = await attempt(
      () => call.post('inventoryPort', path('PackingComplete'), { id, ouId }),
      async () => {
        await reload()
        return state.orderInfo!.pickUpStatus === 3
      },
    )
    if (!isDone) return
    await dialogs.alert(t('TaskSubmittedSuccessfully', '提交任务成功'))
    refreshSet()
    await page.stack.back()
  }

  const complete = t('packingComplete', '装箱完成')
  const ends: Record<Completion, () => Promise<unknown>> = {
    nothing: () => dialogs.alert(t('packingWorkbenchPrompt1', '还未装箱，不允许装箱完成！')),
    tooMany: () => dialogs.alert(t('packingWorkbenchPromp2', '已装箱数大于来源总数，不允许装箱完成！')),
    tooFew: () => dialogs.alert(t('packingWorkbenchConfirm5', '已装箱数小于来源总数，不允许装箱完成！')),
    askTooFew: async () =>
      (await ask(t('packingWorkbenchConfirm7', '已装箱数小于来源总数，确认装箱完成？'), complete)) && completeHandler(),
    ask: async () => (await ask(t('packingWorkbenchConfirm4', '确认装箱完成？'), complete)) && completeHandler(),
  }

  return {
    async handleSealedBox() {
      if (isSealed(state.boxInfo)) return moveOn()
      if (!state.boxData.length) return dialogs.alert(t('box_details_cannot_be_empty', '箱明细不能为空！'))
      if (!(await hasRoomForAll()) || !state.boxInfo) return
      if (
        !(await ask(t('packingWorkbenchConfirm1', '确认当前箱封箱？'), t('sealBox', '封箱'))) ||
        !(await sealedBoxHandler())
      )
        return
      toast(t('SealedSuccessfully', '封箱成功'))
      await moveOn()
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
      const look = async () => {
        const box = await getExsitBoxInfo(boxInfo!.boxCode)
        if (box) await openBox(box)
        return !isSealed(box)
      }
      if (
        isSealed(boxInfo) &&
        !(await attempt(async () => {
          await call.post('inventoryPort', path('ReBox'), { pickUpOrderId: orderInfo!.id, id: boxInfo!.id })
          await look()
        }, look))
      )
        return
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
      const isDone = await attempt(
        () => call.delete('inventoryPort', path('DeleteBox'), { pickUpOrderId: orderInfo!.id, id: boxInfo!.id }),
        async () => !(await getExsitBoxInfo(boxInfo!.boxCode)),
      )
      if (!isDone) return
      toast(t('BoxDeletedSuccessfully', '删除箱成功'))
      orderInfo!.pickUpQty -= piecesIn(boxData)
      orderInfo!.boxQty -= 1
      await moveOn()
    },

    async handleComplete() {
      if (!(await hasRoomForAll()) || state.orderInfo!.pickUpStatus === 3) return
      try {
        const { KC0062 } = await loading(() => GET_SYSTEM_PARAM({ ouId: state.orderInfo!.ouId }))
        await ends[completionOf(state.orderInfo!, KC0062)]()
      } catch (error) {
        showError(error)
      }
    },
  }
}
