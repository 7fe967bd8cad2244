import { call } from '@/api'
import { patch } from '@/common'
import { path } from './requests'
import type { Packing } from './usePacking'
import type { Sealing } from './useSealing'

/** Seals the open box. Returns whether it is sealed with what was packed here; otherwise the clerk has been told why not. */
export function sealBox({ state, loading, seals, boxes, order }: Packing) {
  const { sealing, findSealed, isOnlyBox, tellSealed } = seals

  /**
   * Seals the box. Returns whose pieces it is sealed with, "missing" if it isn't sealed, or "open" or nothing if that
   * is still unknown.
   */
  async function seal(ownBox: Sealing, body: object) {
    const earlier = await sealing.settle()
    if (earlier === 'open') return undefined
    const isToSend = earlier === 'missing' || earlier.note.boxCode !== ownBox.boxCode
    const send = async () => {
      await call.post('inventoryPort', path('CreatePickUpBoxDtl'), body)
      return 'ours' as const
    }
    const found =
      (isToSend && (await sealing.send(() => ownBox, send))) ||
      (await loading(() => findSealed(ownBox)).catch(() => 'open' as const))
    const outcome = typeof found === 'object' ? found.result : found
    if (outcome !== 'same') return outcome
    const isOurs = await isOnlyBox(ownBox.boxCode)
    if (isOurs === undefined) {
      // The clerk is asked again the next time.
      await sealing.noteDown(ownBox)
      return undefined
    }
    return isOurs ? 'ours' : 'theirs'
  }

  return async () => {
    const { orderInfo, boxInfo, boxData } = state
    const ownBox = { boxCode: boxInfo!.boxCode, packed: boxData }
    const outcome = await seal(ownBox, {
      pickUpOrderId: orderInfo!.id,
      id: boxInfo!.id,
      boxDtlDtos: boxData.map(({ skuId, qty, pickUpQty, productUniqueCodes }) => ({
        pickUpOrderId: orderInfo!.id,
        boxId: boxInfo!.id,
        skuId,
        qty,
        pickUpQty,
        ...(productUniqueCodes && { productUniqueCodes }),
      })),
    })
    if (outcome === 'ours') state.boxInfo = { ...boxInfo!, sealedBoxStatus: 2 }
    if (!outcome || outcome === 'ours') return !!outcome
    // A colleague may have packed the same goods: the lines then show what is too many.
    if (outcome === 'theirs') patch(state, { boxInfo: undefined, boxData: [] })
    await loading(order.reload).catch(() => {})
    if (outcome === 'theirs') {
      await tellSealed(ownBox)
      await boxes.moveOn()
    }
    return false
  }
}
