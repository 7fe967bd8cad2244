/** Where the codes of a receipt are read. Their `id` may come with them, or in this field of their line. */
export const receivedCodes = { url: 'InvMoveInoutManagement/UniqueDtl', uniqueListkey: 'inIqueBasicDto' } as const
