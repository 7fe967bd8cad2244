/** Calls whose names are assumed: each service knows which bills, and which of their lines, its own can be made of. */
export const assumedCalls = { sources: 'GetSourceList', sourceLines: 'GetSourceDtlList' }
