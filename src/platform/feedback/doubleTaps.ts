interface Tap {
  on: Element
  x: number
  y: number
  time: number
}

/** As long as a slow double tap takes. Nobody has read a new screen by then. */
const secondTap = 500

/**
 * Many people tap twice. When the first tap has changed the screen, the second must not press what came up
 * beneath the finger, such as "delete" on the next page, or close the sheet that has just opened.
 */
export function guardDoubleTaps() {
  let last: Tap | undefined
  function judge(event: MouseEvent) {
    // Keys press buttons, too, and have no place.
    if (!event.detail) return
    const { clientX: x, clientY: y, timeStamp: time } = event
    const target = event.target as Element
    // A label presses its field in the same instant; no finger is that fast.
    const isSecond =
      last && time - last.time > 30 && time - last.time < secondTap && Math.hypot(x - last.x, y - last.y) < 20
    if (isSecond && !last!.on.contains(target)) {
      event.preventDefault()
      event.stopPropagation()
      return
    }
    last = { on: target.closest('button, a, label, [role]') ?? target, x, y, time }
  }
  document.addEventListener('click', judge, true)
}
