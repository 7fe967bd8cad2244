/**
 * The values of `dispatchStatus`. They aren't agreed on with the back end yet, so they may decide which button is
 * highlighted, but must never hide a step.
 */
export const dispatch = { offered: 1, accepted: 2, rejected: 3 } as const

/**
 * A counted batch, with the field names that the order's service is assumed to use. Without its `id`, a changed batch is
 * added to the old one, and the review can't be completed.
 */
export interface CountedBatch {
  id?: number
}

/**
 * Searches for one order, whether it is packed or not. It is assumed that `DnOmniResult` returns both with this, also
 * together with the states that wait for their shipment. Otherwise a search needs two requests.
 */
export const inAnyCheckState = { checkStatus: '' } as const
