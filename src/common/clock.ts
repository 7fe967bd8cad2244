/** How far the server's clock is ahead of the device's, in ms. */
let ahead = 0

/**
 * The present time by the server's clock, for all that is sent, compared or shown: a device may be a day off. Before the very
 * first answer it is the device's own time.
 */
export const serverTime = () => new Date(Date.now() + ahead)

/** The device's own time, for logs and diagnoses, which name what the device believes. */
export const deviceTime = () => new Date()

/** Begins with what the last run has learnt, in ms: the first requests of a page ask for days before an answer has come. */
export const recallTime = (lastAhead: number) => void (ahead = lastAhead)

/**
 * Learns the time from an answer's date, which is exact to the second. When the device's clock may be right, it stays as it
 * is. Returns how far the two are apart, in ms.
 */
export function learnTime(named: string | null, askedAt: number, answeredAt = Date.now()) {
  const second = Date.parse(named ?? '')
  if (Number.isNaN(second)) return undefined
  const [least, most] = [second - answeredAt, second + 1000 - askedAt]
  // The device's clock has been corrected: use it again.
  const fits = [ahead, 0].find((off) => off >= least && off <= most)
  ahead = fits ?? (ahead < least ? least : most)
  return ahead
}
