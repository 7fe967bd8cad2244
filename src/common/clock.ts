/** How far the server's clock is ahead of the device's, in ms. */
let ahead = 0

/**
 * What time it is, for all that sells, hands over or asks whether an offer holds: by the server's clock, since a device may
 * be a day off. Before the first answer it is the device's own.
 */
export const serverTime = () => new Date(Date.now() + ahead)

/**
 * Learns it from an answer that names its second. Between question and answer that second may be anywhere, so that a clock
 * which agrees stays as it is. Gives how far the two are apart, in ms.
 */
export function learnTime(named: string | null, askedAt: number, answeredAt = Date.now()) {
  const second = Date.parse(named ?? '')
  if (Number.isNaN(second)) return undefined
  const [least, most] = [second - answeredAt, second + 1000 - askedAt]
  // A clock that was set right is trusted again.
  const fits = [ahead, 0].find((off) => off >= least && off <= most)
  ahead = fits ?? (ahead < least ? least : most)
  return ahead
}
