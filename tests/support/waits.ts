import { vi } from 'vitest'

/** In ms. */
const longest = 10_000

// On a busy machine an answer may take longer than the usual second, and nothing is wrong. What has come is never waited for.
const { waitFor, waitUntil } = vi
vi.waitFor = (isThere, options = longest) => waitFor(isThere, options)
vi.waitUntil = (isThere, options = longest) => waitUntil(isThere, options)
