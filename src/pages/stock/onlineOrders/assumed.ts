/**
 * The values of `dispatchStatus`. They aren't agreed on with the back end yet, so they may choose which button stands out,
 * but never take a step away.
 */
export const dispatch = { offered: 1, accepted: 2, rejected: 3 } as const
