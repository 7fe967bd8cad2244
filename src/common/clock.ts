/** How far the server's clock is ahead of the device's, in ms. */
let ahead = 0

/**
 * The present time by the server's clock, for all that is sent, compared or shown: a device may be a day off. Before the very
 * first answer it is the device's own time.
 */
export const serverTime = () => new Date(Date.now() + ahead)

/** The device's own time, for logs and diagnoses, which name what the device believes. */
export const deviceTime = () => new Date()

/**
 * Sets the offset (ms) that was learnt when the app last ran, because the first requests of a page may contain dates
 * before any response has arrived.
 */
export const setTimeOffset = (lastAhead: number) => void (ahead = lastAhead)

/**
 * Learns the server's time from the date of a response, which is exact to the second. The present offset is kept if it
 * agrees with that date. Returns the offset in ms.
 */
export function learnTime(dateHeader: string | null, askedAt: number, answeredAt = Date.now()) {
  const second = Date.parse(dateHeader ?? '')
  if (Number.isNaN(second)) return undefined
  const [least, most] = [second - answeredAt, second + 1000 - askedAt]
  // Offset 0 is tried as well, because the device's clock may have been corrected.
  const fittingOffset = [ahead, 0].find((off) => off >= least && off <= most)
  ahead = fittingOffset ?? (ahead < least ? least : most)
  return ahead
}
