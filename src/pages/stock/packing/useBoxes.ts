import { watch } from 'vue'
import { call, showError } from '@/api'
import { mayBeDone } from '@/changes'
import { FLOAT_CALC, patch } from '@/common'
import { dialogs } from '@/platform'
import { openBoxes } from './kept'
import { automatic, isSealed, piecesIn, type Box, type PickUpOrder } from './packing'
import { findBox, linesIn, path } from './requests'
import type { Table } from './usePacking'
import type { useSealing } from './useSealing'

/** The boxes of an order. The open box is stored on this device after each piece. */
export function useBoxes({ t, state, loading }: Table, seals: ReturnType<typeof useSealing>) {
  // The user may type the order's code in lower case.
  const keptFor = (order: PickUpOrder) => openBoxes.of(order.billCode.toUpperCase())
  watch(
    () => [state.boxInfo, state.boxData] as const,
    ([boxInfo, boxData]) => {
      if (state.orderInfo)
        keptFor(state.orderInfo).set(boxInfo && !isSealed(boxInfo) ? { boxInfo, boxData } : undefined)
    },
    { flush: 'sync' },
  )

  const open = async (boxInfo: Box) =>
    void patch(state, { boxInfo, boxData: await linesIn(state.orderInfo!.id, boxInfo) })

  /**
   * Makes the next box, or opens the order's existing box with this code. Without an answer the box may have been made: the
   * list of boxes shows it.
   */
  async function create(boxCode = '') {
    const order = state.orderInfo!
    try {
      const { isCreate, ...box } = await loading(() =>
        call.post<Box & { isCreate: boolean }>('inventoryPort', path('CreatePickUpBoxCode'), {
          pickUpOrderId: order.id,
          boxCode,
        }),
      )
      if (isCreate) {
        patch(state, { boxInfo: box, boxData: [] })
        order.boxQty += 1
      } else await loading(() => open(box))
      return true
    } catch (error) {
      showError(error)
      if (mayBeDone(error)) state.isListOpen = true
      return false
    }
  }

  return {
    keptFor,
    open,
    create,

    /** The box that this device has begun for the order, unless it is sealed or gone. */
    async restore(order: PickUpOrder) {
      const keptBox = keptFor(order).get()
      if (!keptBox) return false
      const { boxCode } = keptBox.boxInfo
      const box = await findBox(order.id, boxCode)
      if (box && !isSealed(box)) {
        order.pickUpQty = FLOAT_CALC.add(order.pickUpQty, piecesIn(keptBox.boxData))
        patch(state, { boxInfo: box, boxData: keptBox.boxData })
        return true
      }
      const ownBox = { boxCode, packed: keptBox.boxData }
      const isOurs = !!box && (!keptBox.boxData.length || (await seals.isSealedHere(ownBox)))
      keptFor(order).remove()
      seals.sealing.forget()
      if (box && !isOurs) await seals.tellSealed(ownBox)
      if (!box && keptBox.boxData.length)
        await dialogs.alert(
          t('openBoxGone', '箱 {0} 已被删除，里面的 {1} 件需要重新装箱。', boxCode, piecesIn(keptBox.boxData)),
        )
      return false
    },

    /** Closes the open box on this device. Where the back end numbers boxes, the next one is opened. */
    async moveOn() {
      patch(state, { boxInfo: undefined, boxData: [] })
      const { pickUpStatus, pickUpQty, qty } = state.orderInfo!
      if (state.enterType === automatic && pickUpStatus !== 3 && pickUpQty < qty) await create()
    },
  }
}
export type Boxes = ReturnType<typeof useBoxes>
