/**
 * The values of `dispatchStatus`. They aren't agreed on with the back end yet, so they may choose which button stands out,
 * but never take a step away.
 */
export const dispatch = { offered: 1, accepted: 2, rejected: 3 } as const

/**
 * A batch that was counted, as the order's service is assumed to name it. Without its `id` a changed batch comes on top of the old one,
 * and the review can't be completed.
 */
export interface CountedBatch {
  id?: number
}

/**
 * A search for one order, whether it is packed or not. That this asks `DnOmniResult` for both is assumed, also beside the states that wait
 * for their shipment. Otherwise a search has to ask twice.
 */
export const inAnyCheckState = { checkStatus: '' } as const
