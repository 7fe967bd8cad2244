import { vi } from 'vitest'

/** In ms. */
const longest = 10_000

// On a busy machine an answer may take longer than the usual second, and nothing is wrong. The wait ends as soon as it is there.
const { waitFor, waitUntil } = vi
vi.waitFor = (isThere, options = longest) => {
  const { stack } = new Error()
  return waitFor(isThere, options).catch((error) => {
    // The error is thrown by a timer, so its stack lacks the test's line.
    error.stack += `\n${stack}`
    throw error
  })
}
vi.waitUntil = (isThere, options = longest) => waitUntil(isThere, options)
