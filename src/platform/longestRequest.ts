/** No request lives longer (ms). What got no answer may still arrive until then, and is sent again only after that. */
export const longestRequest = 120_000
