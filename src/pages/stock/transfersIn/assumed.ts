/** How the codes of a receipt are loaded. Their `id` may be in their own rows, or in this field of their line. */
export const receiptCodesCall = { url: 'InvMoveInoutManagement/UniqueDtl', uniqueListkey: 'inIqueBasicDto' } as const
