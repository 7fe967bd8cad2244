import { computed, onScopeDispose } from 'vue'
import { ServerError } from '@/api'
import { FLOAT_CALC, patch } from '@/common'
import { dialogs, takeWindowLock, storage } from '@/platform'
import { automatic, isSealed, piecesIn, type PickUpOrder } from './packing'
import { findLine, findLines, getOrderInfo } from './requests'
import type { Boxes } from './useBoxes'
import type { Table } from './usePacking'
import type { useSealing } from './useSealing'

/** One window packs an order: two would write over each other's pieces. */
function useHold(t: Table['t'], boxes: Boxes) {
  let letGo = () => {}
  let isClosed = false
  onScopeDispose(() => {
    isClosed = true
    letGo()
  })
  return {
    async take(order: PickUpOrder) {
      const box = boxes.keptFor(order)
      const end = await takeWindowLock(box.name)
      if (!end)
        throw new ServerError(t('packedInOtherWindow', '拣货单 {0} 已在另一个窗口打开，请在那里装箱', order.billCode))
      letGo = () => void box.written().then(end)
      if (isClosed) letGo()
      // Another window may have packed it since this one was opened.
      await storage.readAgain()
    },
    end: () => letGo(),
  }
}

/** The order on the table, which colleagues may be packing too. */
export function usePickUpOrder({ page, t, state, loading }: Table, boxes: Boxes, seals: ReturnType<typeof useSealing>) {
  const hold = useHold(t, boxes)

  function leave() {
    hold.end()
    patch(state, { orderInfo: undefined, boxInfo: undefined, boxData: [] })
    page.rename({ billCode: '' })
  }

  /** Reads the order, and what colleagues have packed of the goods in the open box. */
  async function read(options?: { quiet: boolean }) {
    const [order, lines] = await Promise.all([
      getOrderInfo(state.orderInfo!.billCode, options),
      state.boxData.length && !isSealed(state.boxInfo) ? findLines(state.orderInfo!.id, '', 9999, options) : [],
    ])
    return { order, lines }
  }

  /** It is unknown whether the open box has been sealed: the order's packed quantities may include it, or not. */
  const mayBeSealed = () =>
    state.boxData.length > 0 &&
    !isSealed(state.boxInfo) &&
    seals.sealing.last()?.note.boxCode === state.boxInfo?.boxCode

  function showShared({ order, lines }: Awaited<ReturnType<typeof read>>) {
    if (order.id !== state.orderInfo?.id || mayBeSealed()) return
    if (lines.length)
      state.boxData = state.boxData.map((line) => ({
        ...line,
        allPickUpQtyNotThis: lines.find(({ skuId }) => skuId === line.skuId)?.pickUpQty ?? line.allPickUpQtyNotThis,
      }))
    const openBoxQty = isSealed(state.boxInfo) ? 0 : piecesIn(state.boxData)
    state.orderInfo = { ...order, pickUpQty: FLOAT_CALC.add(order.pickUpQty, openBoxQty) }
    if (order.pickUpStatus !== 3 || !state.boxInfo || isSealed(state.boxInfo)) return
    // A packed order takes no more pieces.
    patch(state, { orderInfo: order, boxInfo: undefined, boxData: [], isListOpen: false })
    void dialogs.alert(
      t('packedMeanwhile', '这张拣货单已由同事装箱完成。') +
        (openBoxQty ? t('piecesLeftOver', '当前箱里的 {0} 件没有计入，请取出。', openBoxQty) : ''),
    )
  }

  return {
    /** Loads an order, with the box that was open here or, where the back end numbers boxes, the next one. */
    async enter(billCode: string) {
      const order = await loading(async () => {
        const found = await getOrderInfo(billCode)
        await hold.take(found)
        return found
      })
      patch(state, { orderInfo: undefined, boxInfo: undefined, boxData: [] })
      state.orderInfo = order
      page.rename({ billCode: order.billCode })
      if (order.isBusinessError) void dialogs.alert(order.businessErrorMes ?? '')
      try {
        if (await loading(() => boxes.restore(state.orderInfo!))) return
      } catch (error) {
        // The next box would take the place of the one that is still open here.
        leave()
        throw error
      }
      if (state.enterType === automatic && order.pickUpStatus !== 3 && order.pickUpQty !== order.qty)
        await boxes.create()
    },
    leave,
    /** The order's line for these goods, as it stands now. */
    findLine: (sku: Parameters<typeof findLine>[1]) => findLine(state.orderInfo!.id, sku),
    read,
    showShared,
    /** Shows the order as the back end has it, and what is in the open box. */
    reload: async () => showShared(await read()),
    isComplete: computed(() => !!state.orderInfo && state.orderInfo.pickUpQty === state.orderInfo.qty),
  }
}
