/** A busy device may hold back a key of a scanner (ms); on average none takes as long as this one. No finger is as fast. */
const held = 100
const usual = 50

/**
 * A code that is scanned into a field of numbers is no number. Called at each key with what the field stands for: once it
 * is clear that a scanner types, `before` is what stood there.
 */
export function scanGuard<T>() {
  let field: EventTarget | null
  let [first, last, keys] = [0, -Infinity, 0]
  let before: T
  let isScan = false

  return ({ target, timeStamp }: Event, now: T) => {
    if (target !== field || timeStamp - last > held) {
      field = target
      ;[first, keys, before, isScan] = [timeStamp, 0, now, false]
    }
    last = timeStamp
    const isFast = keys > 0 && timeStamp - first < keys * usual
    isScan ||= isFast && keys > 3
    keys++
    return { before, isFast, isScan }
  }
}
