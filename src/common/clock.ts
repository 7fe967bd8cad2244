/** How far the server's clock is ahead of the device's, in ms. */
let ahead = 0

/**
 * The present time by the server's clock, for sales, handovers and offers: a device may be a day off. Before the first answer
 * it is the device's own time.
 */
export const serverTime = () => new Date(Date.now() + ahead)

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
