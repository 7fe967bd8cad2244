/**
 * A busy device may delay a scanner's keys by up to `maxKeyDelay` ms, but on average by less than `maxAverageDelay`. No
 * finger is as fast.
 */
const maxKeyDelay = 100
const maxAverageDelay = 50

/** The time of a key press whose input event has yet to arrive. */
let pressedAt: number | undefined
document.addEventListener('keydown', ({ timeStamp }) => (pressedAt = timeStamp), true)
// Runs after the field's own listeners. Some keys produce no input, such as Tab, and some input has no key.
for (const end of ['input', 'keyup']) document.addEventListener(end, () => (pressedAt = undefined))

/** When a text was typed. Only keys have the real time: after the device has hung, all input events arrive at once. */
export const typedAt = ({ timeStamp }: Event) => pressedAt ?? timeStamp

/** What a scanner has typed into a field that held `before`. */
export const scannedInto = (text: string, before: string) =>
  text.startsWith(before) ? text.slice(before.length) : text

/**
 * Keeps a code that is scanned into a number field from being read as a number. Called for each key with the field's present
 * value: once it is clear that a scanner is typing, `before` is the value from before the scan.
 */
export function scanGuard<T>() {
  let field: EventTarget | null
  let [firstKeyAt, lastKeyAt, keyCount] = [0, -Infinity, 0]
  let before: T
  let isScan = false

  return (event: Event, value: T) => {
    const { target } = event
    const timeStamp = typedAt(event)
    if (target !== field || timeStamp - lastKeyAt > maxKeyDelay) {
      field = target
      ;[firstKeyAt, keyCount, before, isScan] = [timeStamp, 0, value, false]
    }
    lastKeyAt = timeStamp
    const isFast = keyCount > 0 && timeStamp - firstKeyAt < keyCount * maxAverageDelay
    isScan ||= isFast && keyCount > 3
    keyCount++
    return { before, isFast, isScan }
  }
}
