/**
 * A busy device may delay single keys of a scanner by up to `held` ms, but the average stays below `usual` ms. No
 * finger is as fast.
 */
const held = 100
const usual = 50

/** The time of a key press whose input event has yet to arrive. */
let pressed: number | undefined
document.addEventListener('keydown', ({ timeStamp }) => (pressed = timeStamp), true)
// Runs after the field's own listeners. Some keys produce no input, such as Tab, and some input has no key.
for (const end of ['input', 'keyup']) document.addEventListener(end, () => (pressed = undefined))

/** When a text was typed. Only keys have the real time: after the device has hung, all input events arrive at once. */
export const typedAt = ({ timeStamp }: Event) => pressed ?? timeStamp

/** What a scanner has typed into a field that held `before`. */
export const scannedInto = (text: string, before: string) =>
  text.startsWith(before) ? text.slice(before.length) : text

/**
 * Keeps a code that is scanned into a number field from being read as a number. Called for each key with the field's present
 * value: once it is clear that a scanner is typing, `before` is the value from before the scan.
 */
export function scanGuard<T>() {
  let field: EventTarget | null
  let [first, last, keys] = [0, -Infinity, 0]
  let before: T
  let isScan = false

  return (event: Event, now: T) => {
    const { target } = event
    const timeStamp = typedAt(event)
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
