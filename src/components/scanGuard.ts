/** A busy device may delay single keys of a scanner (ms), but the average stays below this. No finger is as fast. */
const held = 100
const usual = 50

/** When the key was pressed whose text is about to come. */
let pressed: number | undefined
document.addEventListener('keydown', ({ timeStamp }) => (pressed = timeStamp), true)
// Behind the field's own listeners. Some keys write nothing, such as Tab, and some texts come without a key.
for (const end of ['input', 'keyup']) document.addEventListener(end, () => (pressed = undefined))

/** When a text was typed. Only keys tell: after the device has hung, their texts come all at once. */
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
