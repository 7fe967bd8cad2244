/**
 * Where the codes of a receipt are read. That each comes with its `id` there, or in this field of its line, is assumed: without both a
 * code that is taken off stays on the receipt, which then has one piece less.
 */
export const receivedCodes = { url: 'InvMoveInoutManagement/UniqueDtl', uniqueListkey: 'inIqueBasicDto' } as const
