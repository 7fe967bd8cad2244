/**
 * The longest time (ms) that a request may take. A request without an answer may still arrive until then, so it is only
 * sent again after this time.
 */
export const longestRequest = 120_000
