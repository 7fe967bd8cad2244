/**
 * What `dispatchStatus` says about an order. No description of the back end names its values, so they may choose which button
 * stands out, but never take a step away.
 */
export const dispatch = { offered: 1, accepted: 2, rejected: 3 } as const
